/*
 * What the fields of a record may hold. Phones send anything, and the shop's own screens show it.
 */

/** Names, numbers and addresses: a list of people holds many of them. */
export const text = (value: unknown) => typeof value === 'string' && value.length <= 1000;
export const number = (value: unknown) => typeof value === 'number';
export const flag = (value: unknown) => typeof value === 'boolean';
export const moment = (value: unknown) => value instanceof Date;

/** Like texts, small enough for lists of many people. */
export const record = (value: unknown) =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  !moment(value) &&
  JSON.stringify(value).length <= 10_000;

export const orNothing = (form: (value: unknown) => boolean) => (value: unknown) =>
  value === null || form(value);

export const oneOf =
  (...values: readonly unknown[]) =>
  (value: unknown) =>
    values.includes(value);

export const listOf =
  (form: (item: unknown) => boolean, longest = 100) =>
  (value: unknown) =>
    Array.isArray(value) && value.length <= longest && value.every(form);
