import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, it } from 'vitest';
import { openStore } from '#backend/engine/store/open-store';
import { copyDataFolder } from '#backend/engine/testing/database-template';
import { startAdminEndpoint } from './admin-endpoint.ts';

// Always on the embedded database: with a PostgreSQL server there is no endpoint.
describe('admin endpoint', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'shop-test-'));
  await copyDataFolder(dataDir);
  const store = await openStore({ dataDir }, []);
  const stop = await startAdminEndpoint(dataDir, store);
  afterAll(async () => {
    stop();
    await store.close();
    rmSync(dataDir, { recursive: true });
  });
  const { address, secret } = JSON.parse(readFileSync(join(dataDir, 'back-office.json'), 'utf8'));
  const post = (body: string, token: string = secret) =>
    fetch(address, { method: 'POST', headers: { Authorization: `Bearer ${token}` }, body });

  it('rejects a wrong secret', async () => {
    expect((await post('{"action":"list","path":"users"}', 'wrong')).status).toBe(403);
  });

  it.each([
    ['malformed JSON', '{'],
    ['an unknown action', '{"action":"drop","path":"users/1"}'],
    ['an export without a file', '{"action":"export"}'],
    ['a delete with data', '{"action":"delete","path":"users/1","data":{}}'],
    ['a __proto__ field', '{"action":"put","path":"users/1","data":{"__proto__":{"a":1}}}'],
  ])('rejects %s', async (_, body) => {
    expect(await (await post(body)).json()).toMatchObject({ error: 'invalid' });
  });
});
