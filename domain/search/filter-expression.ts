/*
 * Builders for product search filter expressions, for example:
 * status:true AND (brands:"b1" OR brands:"b2") AND discountedPrice:1 TO 500
 */

/** An equality condition. Ids and booleans are not quoted. */
export const equals = (field: string, value: string | boolean): string =>
  `${fieldName(field)}:${/^[\w-]+$/.test(String(value)) ? value : quoted(String(value))}`;

export const equalsText = (field: string, text: string): string => `${fieldName(field)}:${quoted(text)}`;

/** An inclusive range condition. */
export const between = (field: string, [from, to]: readonly [number, number]): string =>
  `${fieldName(field)}:${from} TO ${to}`;

export const allOf = (conditions: readonly string[]): string => conditions.join(' AND ');

export const anyOf = (conditions: readonly string[]): string =>
  conditions.length === 1 ? conditions[0]! : `(${conditions.join(' OR ')})`;

const fieldName = (field: string) => (/^[\w.]+$/.test(field) ? field : quoted(field));

const quoted = (text: string) => `"${text.replaceAll(/["\\]/g, '\\$&')}"`;
