/** A value that a document can hold. Timestamps are Dates in memory, on both client and server. */
export type Value =
  null | boolean | number | string | Date | readonly Value[] | { readonly [name: string]: Value };

/** A document's fields plus its id, as lists and live queries return it. */
export type WithId<T> = T & { id: string };

/**
 * Timestamps are sent and stored as {"$time": milliseconds}, so they sort correctly and cannot be mistaken for
 * strings. This class serializes itself in that format, which saves a second pass over every response.
 */
class Timestamp extends Date {
  override toJSON(): string {
    return { $time: this.getTime() } as unknown as string;
  }
}

/** Deserializes a value from the wire format. Mutates the value in place. */
export function fromWire(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  const object = value as Record<string, unknown>;
  if (typeof object['$time'] === 'number') return new Timestamp(object['$time']);
  // Every document passes through here several times per write, and `for ... in` would take three times as long.
  for (const name of Object.keys(object)) {
    const child = object[name];
    if (typeof child === 'object' && child !== null) object[name] = fromWire(child);
  }
  return object;
}

/**
 * Serializes a value to the wire format, omitting undefined fields. Throws on non-finite numbers and invalid dates,
 * which JSON would silently turn into null, so that the error surfaces at its source.
 */
export function toWire(value: unknown): unknown {
  if (typeof value === 'number' && !Number.isFinite(value)) throw new RangeError(`${value} cannot be stored`);
  if (typeof value !== 'object' || value === null) return value;
  if (value instanceof Date) return { $time: toWire(value.getTime()) };
  if (Array.isArray(value)) return value.map(item => toWire(item ?? null));
  // A spread copies a field named `__proto__` like any other, and is several times faster than `Object.fromEntries`.
  const wire: Record<string, unknown> = { ...value };
  for (const name of Object.keys(wire)) {
    const child = wire[name];
    if (child === undefined) delete wire[name];
    else if (typeof child === 'object' || typeof child === 'number') wire[name] = toWire(child);
  }
  return wire;
}

/** A row of a list before and after it was edited. Null stands for a row that was added or removed. */
export type RowEdit<Row = unknown> = readonly [before: Row | null, after: Row | null];

/** Field operations that the server evaluates, since only it sees the document at the time of the write. */
export const fieldOp = {
  now: { $now: true },
  increment: (amount: number) => ({ $increment: amount }),
  arrayUnion: (...items: unknown[]) => ({ $add: items }),
  arrayRemove: (...items: unknown[]) => ({ $remove: items }),
  /**
   * Changes single rows of a list. The fields in `key` identify a row, or without any the whole row. `order` lists the ids of
   * the rows if that has changed. See `editRows`.
   */
  editRows: (key: readonly string[], edits: readonly RowEdit[], order?: readonly string[]) => ({
    $edit: { key, edits, ...(order && { order }) },
  }),
  delete: { $delete: true },
} as const;

export type FieldOp =
  | { $now: true }
  | { $increment: number }
  | { $add: unknown[] }
  | { $remove: unknown[] }
  | { $edit: { key: readonly string[]; edits: readonly RowEdit[]; order?: readonly string[] } }
  | { $delete: true };
