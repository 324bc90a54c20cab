import { isDeepStrictEqual } from 'node:util';
import type { Caller } from './caller.ts';
import type { Created, Updated } from '../store/change.ts';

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
export type FieldValidators<T> = { readonly [Name in keyof T]?: (value: unknown) => boolean };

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

/** A validator for each field of a settings screen. The fields that no screen edits are `preserved`. */
type SettingsFields<T> = { readonly [Name in keyof T]-?: ((value: unknown) => boolean) | 'preserved' };

/** Write rules for a settings screen. It lists every field, so that a new setting does not compile without one. */
export function settingsWriteRules<T extends object>(
  canWrite: (caller: Caller) => boolean,
  fields: SettingsFields<T>,
) {
  const names = Object.keys(fields) as (keyof T)[];
  const preservedFields = names.filter(name => fields[name] === 'preserved');
  const validators = Object.fromEntries(
    Object.entries(fields).filter(([, validator]) => validator !== 'preserved'),
  ) as FieldValidators<T>;
  const save = (caller: Caller, change: CreatedOrUpdated<T>) => {
    preserveFields(change, preservedFields);
    return canWrite(caller) && changesAreValid(change, validators);
  };
  return { create: save, update: save };
}
