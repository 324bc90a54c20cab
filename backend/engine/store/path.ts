import { ApiError } from '#domain/cloud/api-error';

export interface DocumentRef {
  collection: string;
  id: string;
}

/** 'users/u1/addresses/a1' → the document a1 of the collection users/u1/addresses. */
export function parsePath(path: string): DocumentRef {
  const names = namesIn(path);
  if (names.length % 2) throw new ApiError('invalid', `${path} names a collection, not a document`);
  return { collection: names.slice(0, -1).join('/'), id: names.at(-1)! };
}

export function validateCollectionPath(collection: string): void {
  if (namesIn(collection).length % 2 === 0)
    throw new ApiError('invalid', `${collection} names a document, not a collection`);
}

/** Longer ones do not fit into an index, nor into a notice to the neighbours. */
const longestPath = 1000;

function namesIn(path: unknown): string[] {
  if (typeof path !== 'string' || Buffer.byteLength(path) > longestPath)
    throw new ApiError('invalid', 'This is not the path of a document');
  const names = path.split('/');
  // Neither control characters nor half an emoji.
  if (/[\0-\x1f\p{Surrogate}]/u.test(path) || names.some(name => ['', '.', '..', '__proto__'].includes(name)))
    throw new ApiError('invalid', `"${path}" cannot be a path`);
  return names;
}

/** Reads the ids out of the paths that fit: 'users/{uid}' takes ['u1'] from users/u1, and nothing from orders/o1. */
export function pathPattern(pattern: string): (path: string) => readonly string[] | undefined {
  const form = new RegExp(`^${pattern.replaceAll(/\{\w+\}/g, '([^/]+)')}$`);
  return path => form.exec(path)?.slice(1);
}
