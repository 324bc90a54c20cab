import { MAX_IN_VALUES } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Documents } from './documents.ts';

/** Returns documents in the order of `ids`, skipping deleted ones. Long lists are split into several queries. */
export async function listByIds<T>(
  documents: Documents,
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
