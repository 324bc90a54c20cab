import { Refused } from '#domain/cloud/refused';
import { checkCollection, placeOf } from '../documents/path.ts';
import { findRow, findRows } from '../documents/rows.ts';
import type { Store } from '../documents/store.ts';
import { fieldsIn, type StoredRow } from '../documents/stored.ts';

export const deeds = ['get', 'list', 'put', 'merge', 'delete'] as const;

/** What somebody asks for who may read and write everything: whoever runs the shop's machine. */
export interface Command {
  deed: (typeof deeds)[number];
  path: string;
  data?: unknown;
}

/** Answers with the fields of the document; for a list, with those of all its documents by their ids. */
export async function carryOut({ deed, path, data }: Command, store: Store): Promise<unknown> {
  switch (deed) {
    case 'get': {
      const found = await findRow(store.database, placeOf(path));
      if (!found) throw new Refused('not-found', `There is no ${path}`);
      return fieldsIn(found.data);
    }
    case 'list':
      return Object.fromEntries((await everythingIn(path, store)).map(row => [row.id, fieldsIn(row.data)]));
    case 'put':
      return store.transaction(tx => tx.set(path, data as object));
    case 'merge':
      return store.transaction(tx => tx.merge(path, data as object));
    case 'delete':
      return store.transaction(tx => tx.delete(path));
  }
}

async function everythingIn(collection: string, store: Store): Promise<StoredRow[]> {
  checkCollection(collection);
  const found: StoredRow[] = [];
  for (;;) {
    const last = found.at(-1)?.id;
    const page = await findRows(store.database, collection, {
      limit: 1000,
      ...(last && { after: [last, last] }),
    });
    if (!page.length) return found;
    found.push(...page);
  }
}
