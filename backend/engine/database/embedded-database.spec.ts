import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { copyDataFolder } from '../testing/database-template.ts';
import { openEmbeddedDatabase } from './embedded-database.ts';

const dataFolder = mkdtempSync(join(tmpdir(), 'shop-test-'));
afterAll(() => rmSync(dataFolder, { recursive: true }));
await copyDataFolder(dataFolder);

it('calls fsync for every commit', async () => {
  const database = await openEmbeddedDatabase(dataFolder);
  const before = database.files.syncCount;
  for (let n = 0; n < 5; n++)
    await database.transaction(session => session.query(`insert into counter values ('${n}', 1)`));
  expect(database.files.syncCount).toBeGreaterThanOrEqual(before + 5);
  await database.close();
});

it('rejects a second process with a helpful message', async () => {
  const database = await openEmbeddedDatabase(dataFolder);
  const source = JSON.stringify(join(import.meta.dirname, 'embedded-database.ts'));
  const second = spawnSync(
    process.execPath,
    [
      '--input-type=module',
      '-e',
      `await (await import(${source})).openEmbeddedDatabase(process.argv[1])`,
      dataFolder,
    ],
    { encoding: 'utf8' },
  );
  expect(second.status).toBe(1);
  expect(second.stderr).toContain(`Another process has the data folder ${dataFolder} open`);
  await database.close();
});

it('rejects a folder from another PostgreSQL version and releases the lock', async () => {
  const versionFile = join(dataFolder, 'database/PG_VERSION');
  writeFileSync(versionFile, '17\n');
  await expect(openEmbeddedDatabase(dataFolder)).rejects.toThrow('was written by PostgreSQL 17');
  writeFileSync(versionFile, '19\n');
  await (await openEmbeddedDatabase(dataFolder)).close();
});
