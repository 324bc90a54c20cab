import { MAX_DOCUMENT_BYTES } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire, type WithId } from '#domain/cloud/values';

/** A document's fields, with timestamps as `Date`s. */
export type Fields = Record<string, unknown>;

/** A document row as the database returns it. */
export interface StoredRow {
  id: string;
  /** JSON text, because many responses forward a document without parsing it. */
  data: string;
  /** Increases with every write, across the whole database. */
  version: number;
}

export const parseFields = (data: string) => fromWire(JSON.parse(data)) as Fields;

export const toDocument = <T>({ id, data }: Pick<StoredRow, 'id' | 'data'>) =>
  ({ ...parseFields(data), id }) as WithId<T>;

/** Returns the JSON text to store. Throws if it exceeds the document size limit. */
export function serializeFields(fields: unknown): string {
  const text = sanitizeJson(JSON.stringify(toWire(fields)));
  if (Buffer.byteLength(text) > MAX_DOCUMENT_BYTES)
    throw new ApiError('too-large', 'The document is too large');
  return text;
}

/** Replaces NUL and lone surrogates (left when a string is cut inside an emoji), which jsonb rejects. */
export const sanitizeJson = (json: string) =>
  json.replaceAll(
    /(\\\\|\\ud[89ab]..\\ud[c-f]..)|\\u0000|\\ud[89a-f]../gi,
    (_, valid?: string) => valid ?? '\ufffd',
  );

/** Returns the value at a dotted field path. Like the database, it sees only the own fields of objects. */
export const valueAt = (fields: Fields, field: string) =>
  field
    .split('.')
    .reduce<unknown>((inner, name) => (hasField(inner, name) ? inner[name] : undefined), fields);

const hasField = (value: unknown, name: string): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && Object.hasOwn(value, name);
