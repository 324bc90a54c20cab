import { spawn } from 'node:child_process';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it } from 'vitest';
import { openStore } from '#backend/engine/store/open-store';
import { testDatabase } from '#backend/engine/testing/open-test-store';
import { triggers } from '#backend/registry/triggers';
import { startAdminEndpoint } from './admin-endpoint.ts';

const { dataDir, databaseUrl } = await testDatabase();

/** What the command prints; its complaint when it fails. */
async function documents(...words: string[]): Promise<string> {
  const command = spawn(process.execPath, [join(import.meta.dirname, 'main.ts'), ...words], {
    env: { ...process.env, DATA_DIR: dataDir, DATABASE_URL: databaseUrl ?? '' },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const [said, complained] = await Promise.all([text(command.stdout), text(command.stderr)]);
  return (said || complained).trim();
}

it('writes records while the shop is open, with what follows from them', async () => {
  const store = await openStore({ dataDir, databaseUrl }, triggers);
  const closeDoor = await startAdminEndpoint(dataDir, store);
  const since = '{ "$time": "2026-12-26T12:00:00.000Z" }';
  expect(await documents('put', 'users/boss', `{ "role": "admin", "name": "Boss", "since": ${since} }`)).toBe(
    '',
  );
  expect(await store.read('users/boss')).toMatchObject({ since: new Date('2026-12-26T12:00:00Z') });
  expect(await store.read('chats/boss')).toMatchObject({ name: 'Boss' });
  expect(await documents('get', 'users/nobody')).toBe('There is no users/nobody');
  closeDoor();
  await store.close();
}, 60_000);

it('reads and writes them while it is closed', async () => {
  expect(await documents('merge', 'users/boss', '{ "name": { "$delete": true } }')).toBe('');
  expect(JSON.parse(await documents('list', 'users'))).toEqual({
    boss: { role: 'admin', since: { $time: '2026-12-26T12:00:00.000Z' } },
  });
}, 60_000);
