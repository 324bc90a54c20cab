import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import pg from 'pg';
import { afterAll } from 'vitest';
import type { Trigger } from '../../triggers/trigger.ts';
import { openStore, type StoreSettings } from '../open-store.ts';
import type { Store } from '../store.ts';
import { layDataFolder } from './database-template.ts';

/** A PostgreSQL server on which the tests may create databases; without it they run on the embedded one. */
export const testServer = process.env['TEST_DATABASE_URL'];

/** An empty store for the tests of one file, closed and removed after them. */
export async function openTestStore(triggers: readonly Trigger[] = []): Promise<Store> {
  const store = await openStore(await testDatabase(), triggers);
  afterAll(() => store.close());
  return store;
}

/** An empty database of its own, removed after the tests of the file. */
export async function testDatabase(): Promise<StoreSettings> {
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-test-'));
  afterAll(() => rmSync(dataDir, { recursive: true, force: true }));
  if (!testServer) {
    await layDataFolder(dataDir);
    return { dataDir };
  }
  return { dataDir, databaseUrl: await createTestDatabase(`lc_collate 'C' lc_ctype 'C.UTF-8'`) };
}

/** On the test server; answers with its address. */
export async function createTestDatabase(order: string): Promise<string> {
  const name = `shop_test_${randomBytes(6).toString('hex')}`;
  await onTestServer(`create database ${name} template template0 encoding 'UTF8' ${order}`);
  afterAll(() => onTestServer(`drop database ${name} with (force)`));
  const url = new URL(testServer!);
  url.pathname = name;
  return url.href;
}

async function onTestServer(statement: string): Promise<void> {
  const line = new pg.Client({ connectionString: testServer });
  await line.connect();
  await line.query(statement);
  await line.end();
}
