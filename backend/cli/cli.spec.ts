import { spawn, spawnSync } from 'node:child_process';
import { chownSync, existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it } from 'vitest';
import { openStore } from '#backend/engine/store/open-store';
import { testDatabase } from '#backend/engine/testing/open-test-store';
import { triggers } from '#backend/registry/triggers';
import { startAdminEndpoint } from './admin-endpoint.ts';

const { dataDir, databaseUrl } = await testDatabase();

/** Runs the CLI in the data folder and returns its stdout, or its stderr if stdout is empty. */
async function runCli(...args: string[]): Promise<string> {
  const command = spawn(process.execPath, [join(import.meta.dirname, 'main.ts'), ...args], {
    cwd: dataDir,
    env: { ...process.env, DATA_DIR: dataDir, DATABASE_URL: databaseUrl ?? '' },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const [stdout, stderr] = await Promise.all([text(command.stdout), text(command.stderr)]);
  return (stdout || stderr).replaceAll(/^.*\[security\].*$/gm, '').trim();
}

it('writes documents and runs their triggers while the server is running', async () => {
  const store = await openStore({ dataDir, databaseUrl }, triggers);
  const stopAdminEndpoint = await startAdminEndpoint(dataDir, store);
  const since = '{ "$time": "2026-12-26T12:00:00.000Z" }';
  expect(
    await runCli('put', 'users/boss', `{ "role": "admin", "name": "Boss", "createdAt": ${since} }`),
  ).toBe('');
  expect(await store.read('users/boss')).toMatchObject({ createdAt: new Date('2026-12-26T12:00:00Z') });
  expect(await store.read('chats/boss')).toMatchObject({ name: 'Boss' });
  expect(await runCli('get', 'users/nobody')).toBe('There is no users/nobody');
  stopAdminEndpoint();
  await store.close();
});

// This path names another folder in each process, as /tmp does when the service has its own.
it.runIf(existsSync('/proc/self/cwd'))(
  'exports to a folder that the running server cannot write to',
  async () => {
    const store = await openStore({ dataDir, databaseUrl }, triggers);
    const stopAdminEndpoint = await startAdminEndpoint(dataDir, store);
    expect(await runCli('export', '/proc/self/cwd/shop.jsonl')).toBe('');
    expect(readdirSync(dataDir).filter(name => name.includes('.jsonl'))).toEqual(['shop.jsonl']);
    stopAdminEndpoint();
    await store.close();
  },
);

it('reads and writes documents while the server is stopped', async () => {
  expect(await runCli('merge', 'users/boss', '{ "name": { "$delete": true } }')).toBe('');
  expect(JSON.parse(await runCli('list', 'users'))).toEqual({
    boss: { role: 'admin', createdAt: { $time: '2026-12-26T12:00:00.000Z' } },
  });
});

it.each([
  ['export', 'backup.jsonl'],
  ['merge', 'settings/store', '{}'],
  ['put', 'settings/store', '{}'],
])('fails to %s in a mistyped data folder, and creates nothing', (...args) => {
  const mistyped = join(dataDir, 'mistyped');
  const { status } = spawnSync(process.execPath, [join(import.meta.dirname, 'main.ts'), ...args], {
    cwd: dataDir,
    env: { ...process.env, DATA_DIR: mistyped, DATABASE_URL: '' },
  });
  expect([status, existsSync(mistyped), existsSync(join(dataDir, 'backup.jsonl'))]).toEqual([
    1,
    false,
    false,
  ]);
});

it.runIf(process.getuid?.() === 0 && !databaseUrl)(
  "does not leave root's files in the folder of another user",
  async () => {
    const database = join(dataDir, 'database');
    chownSync(database, 12_345, 12_345);
    expect(await runCli('merge', 'users/boss', '{ "name": "Root" }')).toContain('belongs to another user');
    chownSync(database, 0, 0);
    expect(await runCli('get', 'users/boss')).not.toContain('Root');
  },
);
