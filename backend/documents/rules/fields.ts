import { isDeepStrictEqual } from 'node:util';
import type { Caller } from '../caller.ts';
import type { Created, Updated } from '../change.ts';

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
export type Forms<T> = { readonly [Name in keyof T]?: (value: unknown) => boolean };

/** Is there a form for each field that differs, and does its new value fit? */
export const changesFit = <T extends object>(change: Saved<T>, forms: Forms<T>): boolean =>
  changesOnly(
    change,
    (Object.keys(forms) as (keyof T)[]).filter(name => forms[name]!(change.after[name])),
  );

/** Puts the stored values of these fields back, so that an editor's old copy neither fails nor wins. */
export function keepStored<T extends object>(
  { before, after }: Saved<T>,
  fields: readonly (keyof T)[],
): void {
  for (const name of fields)
    if (before && Object.hasOwn(before, name)) after[name] = before[name];
    else delete after[name];
}

/** An editor sends back what is not on its form, too: the stored values stay. */
export const keepOthers = <T extends object>(change: Saved<T>, form: Forms<T>): void =>
  keepStored(
    change,
    (Object.keys({ ...change.before, ...change.after }) as (keyof T)[]).filter(name => !(name in form)),
  );

/** Rules for a record that a settings screen saves: it owns some fields, and leaves others as they are. */
export function saves<T extends object>(
  may: (caller: Caller) => boolean,
  own: readonly (keyof T)[],
  kept: readonly (keyof T)[] = [],
) {
  const save = (caller: Caller, change: Saved<T>) => {
    keepStored(change, kept);
    return may(caller) && changesOnly(change, own);
  };
  return { create: save, update: save };
}
