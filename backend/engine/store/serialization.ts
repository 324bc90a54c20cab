import { MAX_DOCUMENT_BYTES } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire, toWire, type WithId } from '#domain/cloud/values';

/** What a document holds, with moments as dates. */
export type Fields = Record<string, unknown>;

/** A document as the database gives it. */
export interface StoredRow {
  id: string;
  /** JSON text: many answers pass a document on unread. */
  data: string;
  /** Grows with every write in the whole database. */
  version: number;
}

export const parseFields = (data: string) => fromWire(JSON.parse(data)) as Fields;

export const toDocument = <T>({ id, data }: Pick<StoredRow, 'id' | 'data'>) =>
  ({ ...parseFields(data), id }) as WithId<T>;

/** The text that is kept; refused when it is too large. */
export function serializeFields(fields: unknown): string {
  const text = sanitizeJson(JSON.stringify(toWire(fields)));
  if (Buffer.byteLength(text) > MAX_DOCUMENT_BYTES)
    throw new ApiError('too-large', 'The document is too large');
  return text;
}

/** PostgreSQL takes neither the character NUL nor half an emoji, as it is left where a text was cut off. */
export const sanitizeJson = (json: string) =>
  json.replaceAll(
    /(\\\\|\\ud[89ab]..\\ud[c-f]..)|\\u0000|\\ud[89a-f]../gi,
    (_, whole?: string) => whole ?? '\ufffd',
  );

/** The value of a field named with dots. */
export const valueAt = (fields: Fields, field: string) =>
  field.split('.').reduce<unknown>((inner, name) => (inner as Fields | null | undefined)?.[name], fields);
