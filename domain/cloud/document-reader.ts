import type { QueryOn, RecordAt, RecordIn } from './document-types.ts';
import { MAX_IN_VALUES } from './query.ts';
import type { WithId } from './values.ts';

/** Reads documents with one user's access: the app's connection, or the server on behalf of a guest. */
export interface DocumentReader {
  read<Path extends string>(path: Path): Promise<WithId<RecordAt<Path>> | undefined>;
  list<Collection extends string>(
    collection: Collection,
    query?: QueryOn<Collection>,
  ): Promise<WithId<RecordIn<Collection>>[]>;
}

/** Returns documents in the order of `ids`, skipping deleted ones. Long lists are split into several queries. */
export async function listByIds<Collection extends string>(
  documents: DocumentReader,
  collection: Collection,
  ids: readonly string[],
): Promise<WithId<RecordIn<Collection>>[]> {
  const requests: Promise<WithId<RecordIn<Collection>>[]>[] = [];
  for (let start = 0; start < ids.length; start += MAX_IN_VALUES)
    requests.push(
      documents.list(collection, { where: [['$id', 'in', ids.slice(start, start + MAX_IN_VALUES)]] }),
    );
  const found = new Map((await Promise.all(requests)).flat().map(document => [document.id, document]));
  return ids.flatMap(id => found.get(id) ?? []);
}
