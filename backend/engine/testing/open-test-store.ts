import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Trigger } from '../store/transaction.ts';
import { openStore, type StoreOptions } from '../store/open-store.ts';
import type { DocumentStore } from '../store/store.ts';
import { afterTestFile } from './after-test-file.ts';
import { copyDataFolder } from './database-template.ts';
import { createDatabase } from './postgres-database.ts';

/** URL of a PostgreSQL server on which tests can create databases. If unset, they use the embedded database. */
export const testDatabaseUrl = process.env['TEST_DATABASE_URL'];

/** Opens an empty store, which is closed and removed after the test file. */
export async function openTestStore(triggers: readonly Trigger[] = []): Promise<DocumentStore> {
  const store = await openStore(await testDatabase(), triggers);
  afterTestFile(() => store.close());
  return store;
}

/** Creates an empty database, which is removed after the test file. */
export async function testDatabase(): Promise<StoreOptions> {
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-test-'));
  afterTestFile(() => rmSync(dataDir, { recursive: true, force: true }));
  if (testDatabaseUrl) {
    const { url, drop } = await createDatabase(testDatabaseUrl);
    afterTestFile(drop);
    return { dataDir, databaseUrl: url };
  }
  await copyDataFolder(dataDir);
  return { dataDir };
}
