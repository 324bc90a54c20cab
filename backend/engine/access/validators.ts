/*
 * What the fields of a record may hold. Phones send anything, and the shop's own screens show it.
 */

type Form = (value: unknown) => boolean;

/** Names, numbers and addresses: a list of people holds many of them. */
export const isText = (value: unknown) => typeof value === 'string' && value.length <= 1000;
/** A description, with its formatting. Pictures do not belong into it: lists carry it to every phone. */
export const isRichText = (value: unknown) => typeof value === 'string' && value.length <= 100_000;
export const isDigits = (value: unknown) => isText(value) && /^\d*$/.test(value as string);
export const isNumber = (value: unknown) => typeof value === 'number';
export const isAmount = (value: unknown) => typeof value === 'number' && value >= 0;
export const isPercent = (value: unknown) => isAmount(value) && Number(value) <= 100;
export const isBoolean = (value: unknown) => typeof value === 'boolean';
export const isDate = (value: unknown) => value instanceof Date;

/** Like texts, small enough for lists of many people. */
export const isObject = (value: unknown) =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  !isDate(value) &&
  JSON.stringify(value).length <= 10_000;

/** A record in which these fields hold what they may; others may be there too. */
export const objectWith = (forms: Readonly<Record<string, Form>>) => (value: unknown) =>
  isObject(value) &&
  Object.entries(forms).every(([name, form]) => form((value as Record<string, unknown>)[name]));

export const nullable = (form: Form) => (value: unknown) => value === null || form(value);

export const oneOf =
  (...values: readonly unknown[]) =>
  (value: unknown) =>
    values.includes(value);

export const listOf =
  (form: Form, longest = 100) =>
  (value: unknown) =>
    Array.isArray(value) && value.length <= longest && value.every(form);
