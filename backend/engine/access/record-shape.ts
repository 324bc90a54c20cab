import type { Created, Updated } from '../store/change.ts';
import type { AllFieldValidators } from './field-rules.ts';
import type { Validator } from './validators.ts';

/** What a whole record must look like, from any writer. */
export interface RecordShape<T> {
  /** The fields that a record can have. */
  fields: AllFieldValidators<T>;
  /** Other code reads these without a default. */
  mandatory?: readonly (keyof T)[];
  /** Returns the name of a field that this record needs because of its others. */
  findMissing?(record: Partial<T>): keyof T | undefined;
}

/**
 * Returns what is wrong with the record, starting with the path of the field. A field without a validator is misspelled,
 * unless it was there before.
 */
export function findProblem<T extends object>(
  { before, after }: Pick<Created<T> | Updated<T>, 'before' | 'after'>,
  { fields, mandatory = [], findMissing }: RecordShape<T>,
): string | undefined {
  const validators = fields as Readonly<Record<string, Validator>>;
  for (const [name, value] of Object.entries(after)) {
    const isValid = Object.hasOwn(validators, name) ? validators[name] : undefined;
    if (!isValid && !(before && Object.hasOwn(before, name)))
      return `${name} is not a field of this document`;
    if (isValid && !isValid(value)) return `${name}${isValid.findInvalid?.(value) ?? ''} has a wrong value`;
  }
  const missing = mandatory.find(name => !Object.hasOwn(after, name)) ?? findMissing?.(after);
  return missing && `${String(missing)} needs a value`;
}
