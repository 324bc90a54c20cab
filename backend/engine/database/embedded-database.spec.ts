import { spawnSync } from 'node:child_process';
import { chmodSync, mkdtempSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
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

it('reads exactly what there is after a table has grown and shrunk', async () => {
  const database = await openEmbeddedDatabase(dataFolder);
  await database.query('create table sized (n int)');
  for (const [statement, rows] of [
    ['insert into sized select generate_series(1, 20000)', 20_000],
    ['delete from sized where n > 5000', 5000],
    ['insert into sized select generate_series(1, 9000)', 14_000],
    ['truncate sized', 0],
    ['insert into sized select generate_series(1, 1000)', 1000],
  ] as const) {
    await database.query(statement);
    await database.query('vacuum sized'); // cuts the end of the file off
    expect(await database.query('select count(*)::int from sized')).toEqual([{ count: rows }]);
  }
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

it.skipIf(process.platform === 'win32')(
  'exits when its log cannot grow, and keeps the committed data',
  async () => {
    const source = JSON.stringify(join(import.meta.dirname, 'embedded-database.ts'));
    const script = `
    const database = await (await import(${source})).openEmbeddedDatabase(process.argv[1]);
    await database.query('create table filler (n int)');
    for (let round = 0; round < 100; round++)
      await database.query('insert into filler select generate_series(1, 10000)').catch(() => {});`;
    // The file size limit lies within the 16 MB of a log segment.
    const command = 'ulimit -f 15000; exec "$0" --input-type=module -e "$1" "$2"';
    const { status, stderr } = spawnSync('bash', ['-c', command, process.execPath, script, dataFolder], {
      encoding: 'utf8',
      timeout: 50_000,
    });
    expect({ status, stderr }).toEqual({
      status: 1,
      stderr: expect.stringContaining('database has stopped'),
    });
    const database = await openEmbeddedDatabase(dataFolder);
    expect(await database.query('select from filler limit 1')).toHaveLength(1);
    await database.close();
  },
  90_000,
);

it.skipIf(process.platform === 'win32')('closes the data folder to other users', async () => {
  chmodSync(dataFolder, 0o755);
  await (await openEmbeddedDatabase(dataFolder)).close();
  expect(statSync(dataFolder).mode & 0o777).toBe(0o750);
});

it('starts after a process was killed while it created its PostgreSQL lock file', async () => {
  writeFileSync(join(dataFolder, 'database/postmaster.pid'), '');
  await (await openEmbeddedDatabase(dataFolder)).close();
});

it('names the free space when the database cannot start', async () => {
  const log = join(dataFolder, 'database/pg_wal');
  renameSync(log, `${log}.moved`);
  await expect(openEmbeddedDatabase(dataFolder)).rejects.toThrow(
    /did not start: PGlite .* disk has \d+ MB left/,
  );
  renameSync(`${log}.moved`, log);
});

it('rejects a folder from another PostgreSQL version and releases the lock', async () => {
  const versionFile = join(dataFolder, 'database/PG_VERSION');
  writeFileSync(versionFile, '17\n');
  await expect(openEmbeddedDatabase(dataFolder)).rejects.toThrow('was written by PostgreSQL 17');
  writeFileSync(versionFile, '19\n');
  await (await openEmbeddedDatabase(dataFolder)).close();
});
