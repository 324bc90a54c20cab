import { Refused } from '#domain/cloud/refused';
import { checkCollection, placeOf } from '../documents/path.ts';
import { findRow, findRows } from '../documents/rows.ts';
import type { Store } from '../documents/store.ts';
import { fieldsIn, type StoredRow } from '../documents/stored.ts';
import { exportShop, importShop } from './shop-file.ts';

export const deeds = ['get', 'list', 'put', 'merge', 'delete', 'export', 'import'] as const;

/** What somebody asks for who may read and write everything: whoever runs the shop's machine. */
export interface Command {
  deed: (typeof deeds)[number];
  /** Of a record or a collection; of a file for `export` and `import`. */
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
    case 'export':
      return exportShop(path, store.database);
    case 'import':
      return importShop(path, store.database);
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
