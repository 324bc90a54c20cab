import { MAX_IN_VALUES, type Query } from './query.ts';
import type { WithId } from './values.ts';

/** Reads documents with one user's access: the app's connection, or the server on behalf of a guest. */
export interface DocumentReader {
  read<T>(path: string): Promise<WithId<T> | undefined>;
  list<T>(collection: string, query?: Query): Promise<WithId<T>[]>;
}

/** Returns documents in the order of `ids`, skipping deleted ones. Long lists are split into several queries. */
export async function listByIds<T>(
  documents: DocumentReader,
  collection: string,
  ids: readonly string[],
): Promise<WithId<T>[]> {
  const requests: Promise<WithId<T>[]>[] = [];
  for (let start = 0; start < ids.length; start += MAX_IN_VALUES)
    requests.push(
      documents.list<T>(collection, { where: [['$id', 'in', ids.slice(start, start + MAX_IN_VALUES)]] }),
    );
  const found = new Map((await Promise.all(requests)).flat().map(document => [document.id, document]));
  return ids.flatMap(id => found.get(id) ?? []);
}
