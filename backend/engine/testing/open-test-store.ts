import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import type { Trigger } from '../store/transaction.ts';
import { openStore, type StoreOptions } from '../store/open-store.ts';
import type { DocumentStore } from '../store/store.ts';
import { copyDataFolder } from './database-template.ts';
import { createDatabase } from './postgres-database.ts';

/** A PostgreSQL server on which the tests may create databases; without it they run on the embedded one. */
export const testServer = process.env['TEST_DATABASE_URL'];

/** An empty store for the tests of one file, closed and removed after them. */
export async function openTestStore(triggers: readonly Trigger[] = []): Promise<DocumentStore> {
  const store = await openStore(await testDatabase(), triggers);
  afterAll(() => store.close());
  return store;
}

/** An empty database of its own, removed after the tests of the file. */
export async function testDatabase(): Promise<StoreOptions> {
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-test-'));
  afterAll(() => rmSync(dataDir, { recursive: true, force: true }));
  if (testServer) {
    const { url, drop } = await createDatabase(testServer);
    afterAll(drop);
    return { dataDir, databaseUrl: url };
  }
  await copyDataFolder(dataDir);
  return { dataDir };
}
