import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { validateCollectionPath, parsePath } from '#backend/engine/store/path';
import { findRow, findRows } from '#backend/engine/store/rows';
import type { DocumentStore } from '#backend/engine/store/store';
import { parseFields, type StoredRow } from '#backend/engine/store/serialization';
import { actions, type Command } from './admin-client.ts';
import { exportBackup, importBackup } from './backup.ts';
import { checkRecord, findProblemsInBackup } from './check-record.ts';

const pathSchema = z.string().min(1);
// Not z.record, which would silently drop a `__proto__` key that the store must reject.
const fieldsSchema = z.custom<object>(
  value => typeof value === 'object' && value !== null && !Array.isArray(value),
  'Expected an object',
);

export const commandSchema: z.ZodType<Command> = z.discriminatedUnion('action', [
  z.strictObject({ action: z.enum(['put', 'merge']), path: pathSchema, data: fieldsSchema }),
  z.strictObject({ action: z.enum(actions).exclude(['put', 'merge']), path: pathSchema }),
]);

/**
 * Returns the document's fields for `get`, the fields of every document by id for `list`, and a list of warnings for
 * `import`.
 */
export async function runCommand({ action, path, data }: Command, store: DocumentStore): Promise<unknown> {
  switch (action) {
    case 'get': {
      const found = await findRow(store.database, parsePath(path));
      if (!found) throw new ApiError('not-found', `There is no ${path}`);
      return parseFields(found.data);
    }
    case 'list':
      return Object.fromEntries((await listAllRows(path, store)).map(row => [row.id, parseFields(row.data)]));
    case 'put':
      return store.transaction(tx => tx.write({ kind: 'set', path, data: data as object }, checkRecord));
    case 'merge':
      return store.transaction(tx => tx.write({ kind: 'merge', path, data: data as object }, checkRecord));
    case 'delete':
      return store.transaction(tx => tx.delete(path));
    case 'export':
      return exportBackup(path, store);
    case 'import':
      await importBackup(path, store.database);
      return findProblemsInBackup(path);
  }
}

async function listAllRows(collection: string, store: DocumentStore): Promise<StoredRow[]> {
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
