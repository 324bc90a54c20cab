import { ApiError } from '#domain/cloud/api-error';
import { validateCollectionPath, parsePath } from '#backend/engine/store/path';
import { findRow, findRows } from '#backend/engine/store/rows';
import type { DocumentStore } from '#backend/engine/store/store';
import { parseFields, type StoredRow } from '#backend/engine/store/serialization';
import { exportShop, importShop } from './backup.ts';

export const actions = ['get', 'list', 'put', 'merge', 'delete', 'export', 'import'] as const;

/** What somebody asks for who may read and write everything: whoever runs the shop's machine. */
export interface Command {
  action: (typeof actions)[number];
  /** Of a record or a collection; of a file for `export` and `import`. */
  path: string;
  data?: unknown;
}

/** Answers with the fields of the document; for a list, with those of all its documents by their ids. */
export async function runCommand(
  { action: deed, path, data }: Command,
  store: DocumentStore,
): Promise<unknown> {
  switch (deed) {
    case 'get': {
      const found = await findRow(store.database, parsePath(path));
      if (!found) throw new ApiError('not-found', `There is no ${path}`);
      return parseFields(found.data);
    }
    case 'list':
      return Object.fromEntries(
        (await everythingIn(path, store)).map(row => [row.id, parseFields(row.data)]),
      );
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

async function everythingIn(collection: string, store: DocumentStore): Promise<StoredRow[]> {
  validateCollectionPath(collection);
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
