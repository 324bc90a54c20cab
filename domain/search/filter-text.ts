/*
 * The language in which the app says what a search may find, among products by their fields:
 * status:true AND (brands:"b1" OR brands:"b2") AND discountedPrice:1 TO 500
 */

/** Ids and switches stand bare. */
export const is = (field: string, value: string | boolean): string =>
  `${fieldName(field)}:${/^[\w-]+$/.test(String(value)) ? value : quoted(String(value))}`;

export const isText = (field: string, text: string): string => `${fieldName(field)}:${quoted(text)}`;

/** Both ends count. */
export const isBetween = (field: string, [from, to]: readonly [number, number]): string =>
  `${fieldName(field)}:${from} TO ${to}`;

export const allOf = (conditions: readonly string[]): string => conditions.join(' AND ');

export const anyOf = (conditions: readonly string[]): string =>
  conditions.length === 1 ? conditions[0]! : `(${conditions.join(' OR ')})`;

const fieldName = (field: string) => (/^[\w.]+$/.test(field) ? field : quoted(field));

const quoted = (text: string) => `"${text.replaceAll(/["\\]/g, '\\$&')}"`;
