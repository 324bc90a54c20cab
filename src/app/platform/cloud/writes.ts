import type { Merged, Stored, Update } from '#domain/cloud/document-types';
import type { Write } from '#domain/cloud/protocol';

/** A write that was built below, where the compiler checks its fields against the record at its path. */
export type CheckedWrite = Write & Checked;

declare const checked: unique symbol;
interface Checked {
  readonly [checked]: true;
}

const markChecked = <T extends Write>(write: T) => write as T & Checked;

/** Builds the writes of `Documents.batch`. */
export const writes = {
  set: <Path extends string>(path: Path, data: Stored<Path>) => markChecked({ kind: 'set', path, data }),
  merge: <Path extends string>(path: Path, data: Merged<Path>) => markChecked({ kind: 'merge', path, data }),
  update: <Path extends string>(path: Path, fields: Update<Path>) =>
    markChecked({ kind: 'update', path, data: fields as Record<string, unknown> }),
  delete: (path: string) => markChecked({ kind: 'delete', path }),
};
