import { ApiError } from '#domain/cloud/api-error';

export interface DocumentRef {
  collection: string;
  id: string;
}

/** 'users/u1/addresses/a1' → { collection: 'users/u1/addresses', id: 'a1' }. Throws for an invalid path. */
export function parsePath(path: string): DocumentRef {
  const segments = splitPath(path);
  if (segments.length % 2) throw new ApiError('invalid', `${path} names a collection, not a document`);
  return { collection: segments.slice(0, -1).join('/'), id: segments.at(-1)! };
}

export function validateCollectionPath(collection: string): void {
  if (splitPath(collection).length % 2 === 0)
    throw new ApiError('invalid', `${collection} names a document, not a collection`);
}

/** A longer path would not fit into an index entry or a NOTIFY payload. */
const MAX_PATH_BYTES = 1000;

const reservedNames = new Set(['', '.', '..', '__proto__']);

function splitPath(path: unknown): string[] {
  if (typeof path !== 'string' || Buffer.byteLength(path) > MAX_PATH_BYTES)
    throw new ApiError('invalid', 'Invalid document path');
  const segments = path.split('/');
  // Matches anything below U+0020 (control characters) and lone surrogates.
  const hasInvalidCharacter = /[^ -\u{10ffff}]|\p{Surrogate}/u.test(path);
  if (hasInvalidCharacter || segments.some(name => reservedNames.has(name)))
    throw new ApiError('invalid', `"${path}" is not a valid path`);
  return segments;
}

/** Returns a matcher that extracts placeholders: 'users/{uid}' gives ['u1'] for users/u1, undefined for orders/o1. */
export function pathPattern(pattern: string): (path: string) => readonly string[] | undefined {
  const regex = new RegExp(`^${pattern.replaceAll(/\{\w+\}/g, '([^/]+)')}$`);
  // Most patterns start differently, which is faster to see.
  const start = pattern.split('{', 1)[0]!;
  return path => (path.startsWith(start) ? regex.exec(path)?.slice(1) : undefined);
}
