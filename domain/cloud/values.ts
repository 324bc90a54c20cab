/** What a document can hold. Moments are Dates in memory, on the phone and in the backend alike. */
export type Value =
  null | boolean | number | string | Date | readonly Value[] | { readonly [name: string]: Value };

/** A record as lists and live queries give it: its fields, and the id of its document. */
export type WithId<T> = T & { id: string };

/**
 * Moments travel and rest as {"$time": milliseconds}, so that they sort among each other and cannot be taken
 * for texts. A Moment writes itself in that form, which spares a second walk through every answer.
 */
export class Timestamp extends Date {
  override toJSON(): string {
    return { $time: this.getTime() } as unknown as string;
  }
}

/** From the form in which a document travels to the one that code works with. Changes the value in place. */
export function fromWire(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  const record = value as Record<string, unknown>;
  if (typeof record['$time'] === 'number') return new Timestamp(record['$time']);
  for (const name in record) {
    const inner = record[name];
    if (typeof inner === 'object' && inner !== null) record[name] = fromWire(inner);
  }
  return record;
}

/**
 * The other way. Fields without a value are left out, and numbers that JSON would silently turn into null, those of
 * impossible moments too, are refused where they arise instead of being found missing later.
 */
export function toWire(value: unknown): unknown {
  if (typeof value === 'number' && !Number.isFinite(value)) throw new RangeError(`${value} cannot be stored`);
  if (typeof value !== 'object' || value === null) return value;
  if (value instanceof Date) return { $time: toWire(value.getTime()) };
  if (Array.isArray(value)) return value.map(item => toWire(item ?? null));
  return Object.fromEntries(
    Object.entries(value)
      .filter(([, inner]) => inner !== undefined)
      .map(([name, inner]) => [name, toWire(inner)]),
  );
}

/** Values that only the backend can work out, because it alone sees the document at the moment of the write. */
export const fieldOp = {
  now: { $now: true },
  increment: (amount: number) => ({ $increment: amount }),
  arrayUnion: (...items: unknown[]) => ({ $add: items }),
  arrayRemove: (...items: unknown[]) => ({ $remove: items }),
  delete: { $delete: true },
} as const;
