import { isDeepStrictEqual } from 'node:util';
import type { Caller } from './caller.ts';
import type { Created, Updated } from '../store/change.ts';

type Saved<T> = Created<T> | Updated<T>;

/** Are all fields that differ among these? */
export const changesOnly = <T extends object>(
  { before, after }: Saved<T>,
  fields: readonly (keyof T)[],
): boolean =>
  [...Object.keys(before ?? {}), ...Object.keys(after)].every(
    name =>
      fields.includes(name as keyof T) ||
      isDeepStrictEqual(before?.[name as keyof T], after[name as keyof T]),
  );

/** What fields may hold. A field that goes holds undefined. */
export type FieldValidators<T> = { readonly [Name in keyof T]?: (value: unknown) => boolean };

/** Is there a form for each field that differs, and does its new value fit? */
export const changesAreValid = <T extends object>(change: Saved<T>, forms: FieldValidators<T>): boolean =>
  changesOnly(
    change,
    (Object.keys(forms) as (keyof T)[]).filter(name => forms[name]!(change.after[name])),
  );

/** Puts the stored values of these fields back, so that an editor's old copy neither fails nor wins. */
export function preserveFields<T extends object>(
  { before, after }: Saved<T>,
  fields: readonly (keyof T)[],
): void {
  for (const name of fields)
    if (before && Object.hasOwn(before, name)) after[name] = before[name];
    else delete after[name];
}

/** An editor sends back what is not on its form, too: the stored values stay. */
export const preserveOtherFields = <T extends object>(change: Saved<T>, form: FieldValidators<T>): void =>
  preserveFields(
    change,
    (Object.keys({ ...change.before, ...change.after }) as (keyof T)[]).filter(name => !(name in form)),
  );

/** Rules for a record that a settings screen saves: it owns some fields, and leaves others as they are. */
export function settingsWriteRules<T extends object>(
  may: (caller: Caller) => boolean,
  own: readonly (keyof T)[],
  kept: readonly (keyof T)[] = [],
) {
  const save = (caller: Caller, change: Saved<T>) => {
    preserveFields(change, kept);
    return may(caller) && changesOnly(change, own);
  };
  return { create: save, update: save };
}
