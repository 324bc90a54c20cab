import { isDeepStrictEqual } from 'node:util';
import type { Caller } from './caller.ts';
import type { Created, Updated } from '../store/change.ts';
import type { Validator } from './validators.ts';

type CreatedOrUpdated<T> = Created<T> | Updated<T>;

/** Whether the write changes no fields other than these. */
export const changesOnly = <T extends object>(
  { before, after, blindFields }: CreatedOrUpdated<T>,
  fields: readonly (keyof T)[],
): boolean =>
  [...Object.keys(before ?? {}), ...Object.keys(after), ...(blindFields ?? [])].every(
    name =>
      fields.includes(name as keyof T) ||
      (!blindFields?.has(name) && isDeepStrictEqual(before?.[name as keyof T], after[name as keyof T])),
  );

/** A validator for each writable field. A deleted field is validated as undefined. */
export type FieldValidators<T> = { readonly [Name in keyof T]?: Validator };

/** A validator for every field except the `Unchecked` ones, so that a new field does not compile without one. */
export type AllFieldValidators<T, Unchecked extends keyof T = never> = Required<
  Omit<FieldValidators<T>, Unchecked>
>;

/** Whether every changed field has a validator and passes it. */
export const changesAreValid = <T extends object>(
  change: CreatedOrUpdated<T>,
  validators: FieldValidators<T>,
): boolean =>
  changesOnly(
    change,
    (Object.keys(validators) as (keyof T)[]).filter(name => validators[name]!(change.after[name])),
  );

/** Restores the stored values of these fields, so that a client's stale copy neither overwrites them nor is rejected. */
export function preserveFields<T extends object>(
  { before, after, blindFields }: CreatedOrUpdated<T>,
  fields: readonly (keyof T)[],
): void {
  for (const name of fields) {
    blindFields?.delete(name as string);
    if (before && Object.hasOwn(before, name)) after[name] = before[name];
    else delete after[name];
  }
}

/** Restores the stored value of every field without a validator. Editors also send back fields that they do not edit. */
export const preserveOtherFields = <T extends object>(
  change: CreatedOrUpdated<T>,
  validators: FieldValidators<T>,
): void =>
  preserveFields(
    change,
    (Object.keys({ ...change.before, ...change.after }) as (keyof T)[]).filter(name => !(name in validators)),
  );

/** Marks a field that the settings screen does not edit. The validator is for the command line. */
export const preserved = (validator: Validator) => ({ preserved: validator });

/** A validator for each field of a settings document. */
type SettingsFields<T> = { readonly [Name in keyof T]-?: Validator | ReturnType<typeof preserved> };

/**
 * Write rules for a settings screen. It lists every field, so that a new setting does not compile without one. `fields` has
 * the validators of all of them.
 */
export function settingsWriteRules<T extends object>(
  canWrite: (caller: Caller) => boolean,
  settingsFields: SettingsFields<T>,
) {
  const entries = Object.entries<Validator | ReturnType<typeof preserved>>(settingsFields);
  const preservedFields = entries
    .filter(([, field]) => 'preserved' in field)
    .map(([name]) => name as keyof T);
  const fields = Object.fromEntries(
    entries.map(([name, field]) => [name, 'preserved' in field ? field.preserved : field]),
  ) as AllFieldValidators<T>;
  const editableFields = Object.fromEntries(
    Object.entries(fields).filter(([name]) => !preservedFields.includes(name as keyof T)),
  ) as FieldValidators<T>;
  const save = (caller: Caller, change: CreatedOrUpdated<T>) => {
    preserveFields(change, preservedFields);
    return canWrite(caller) && changesAreValid(change, editableFields);
  };
  return { create: save, update: save, fields };
}
