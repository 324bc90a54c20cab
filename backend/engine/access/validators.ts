import { roundMoney } from '#domain/pricing/round-money';
import { isPlainObject } from '#domain/cloud/canonical-json';
import { MAX_RICH_TEXT_LENGTH, MAX_TEXT_LENGTH } from '#domain/text/text-limits';

/*
 * Field validators for write rules. Clients can send any value, and staff screens display what is stored.
 */

export interface Validator {
  (value: unknown): boolean;
  /** Of a validator for objects or lists: the path of the first value in it that is not valid, such as ".price". */
  findInvalid?(value: unknown): string;
}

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

/** Whether the value passes both checks, of which the second looks into it. */
const withParts = (
  isWhole: Validator,
  getParts: (value: never) => readonly (readonly [path: string, value: unknown, validator: Validator])[],
): Validator => {
  const findInvalid = (value: unknown) => {
    const part = isWhole(value) && getParts(value as never).find(([, inner, isValid]) => !isValid(inner));
    return part ? part[0] + (part[2].findInvalid?.(part[1]) ?? '') : '';
  };
  return Object.assign((value: unknown) => isWhole(value) && !findInvalid(value), { findInvalid });
};

type ObjectValidators = Readonly<Record<string, Validator>>;

const fieldsOf = (validators: ObjectValidators) => (value: Record<string, unknown>) =>
  Object.entries(validators).map(([name, validator]) => [`.${name}`, value[name], validator] as const);

/** An object whose listed fields pass their validators. Other fields are allowed. */
export const objectWith = (validators: ObjectValidators) => withParts(isObject, fieldsOf(validators));

/**
 * An object of any size with a validator for each field of its type, so that a new field does not compile without one. For
 * what the command line writes.
 */
export const objectOf = <T extends object>(validators: { readonly [Name in keyof T]-?: Validator }) =>
  withParts(isPlainObject, fieldsOf(validators as ObjectValidators));

const passing = (isAllowed: Validator, validator: Validator): Validator =>
  Object.assign((value: unknown) => isAllowed(value) || validator(value), {
    findInvalid: validator.findInvalid,
  });
export const nullable = (validator: Validator) => passing(value => value === null, validator);
export const optional = (validator: Validator) => passing(value => value === undefined, validator);

/** Settings screens store amounts as text, but keep a number that was entered on the command line. */
export const isAmountSetting = (value: unknown) =>
  (isText(value) && Number(value) >= 0) || nullable(isAmount)(value);

/** An object whose values all pass the validator, whatever their names. */
export const mapOf = (validator: Validator) =>
  withParts(isObject, (value: object) =>
    Object.entries(value).map(([name, inner]) => [`.${name}`, inner, validator]),
  );

export const oneOf =
  (...values: readonly unknown[]) =>
  (value: unknown) =>
    values.includes(value);

export const listOf = (validator: Validator, maxLength = 100) =>
  withParts(
    value => Array.isArray(value) && value.length <= maxLength,
    (value: readonly unknown[]) => value.map((inner, index) => [`[${index}]`, inner, validator]),
  );
