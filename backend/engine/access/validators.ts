import { roundMoney } from '#domain/pricing/round-money';
import { MAX_RICH_TEXT_LENGTH, MAX_TEXT_LENGTH } from '#domain/text/text-limits';

/*
 * Field validators for write rules. Clients can send any value, and staff screens display what is stored.
 */

type Validator = (value: unknown) => boolean;

/** A text with at most this many characters. */
export const isTextUpTo = (maxLength: number) => (value: unknown) =>
  typeof value === 'string' && value.length <= maxLength;
/** A short string such as a name, phone number or address. The limit keeps user lists small. */
export const isText = isTextUpTo(MAX_TEXT_LENGTH);
/** A text that must not be empty. */
export const isFilledText = (maxLength: number) => (value: unknown) =>
  value !== '' && isTextUpTo(maxLength)(value);
/** A formatted description. The limit rules out inline images, which lists would send to every client. */
export const isRichText = isTextUpTo(MAX_RICH_TEXT_LENGTH);
export const isDigits = (value: unknown) => isText(value) && /^\d*$/.test(value as string);
export const isNumber = (value: unknown) => typeof value === 'number';
export const isAmount = (value: unknown) => typeof value === 'number' && value >= 0;
/** An amount that does not become nothing when it is rounded to what can be paid. */
export const isPayableAmount = (value: unknown) => isAmount(value) && roundMoney(Number(value)) > 0;
export const isPercent = (value: unknown) => isAmount(value) && Number(value) <= 100;
export const isBoolean = (value: unknown) => typeof value === 'boolean';
export const isDate = (value: unknown) => value instanceof Date;

/** A plain object, limited in size for the same reason as `isText`. */
export const isObject = (value: unknown) =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  !isDate(value) &&
  JSON.stringify(value).length <= 10_000;

/** An object whose listed fields pass their validators. Other fields are allowed. */
export const objectWith = (validators: Readonly<Record<string, Validator>>) => (value: unknown) =>
  isObject(value) &&
  Object.entries(validators).every(([name, validator]) =>
    validator((value as Record<string, unknown>)[name]),
  );

export const nullable = (validator: Validator) => (value: unknown) => value === null || validator(value);
export const optional = (validator: Validator) => (value: unknown) => value === undefined || validator(value);

/** Settings screens store amounts as text, but keep a number that was entered on the command line. */
export const isAmountSetting = (value: unknown) => isText(value) || nullable(isAmount)(value);

/** An object whose values all pass the validator, whatever their names. */
export const mapOf = (validator: Validator) => (value: unknown) =>
  isObject(value) && Object.values(value as object).every(validator);

export const oneOf =
  (...values: readonly unknown[]) =>
  (value: unknown) =>
    values.includes(value);

export const listOf =
  (validator: Validator, maxLength = 100) =>
  (value: unknown) =>
    Array.isArray(value) && value.length <= maxLength && value.every(validator);
