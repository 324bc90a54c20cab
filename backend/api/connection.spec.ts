import { randomBytes } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setImmediate as breathe, setTimeout as rest } from 'node:timers/promises';
import { afterAll, expect, it, vi } from 'vitest';
import { MAX_DOCUMENT_BYTES, MAX_MESSAGE_BYTES } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fieldOp } from '#domain/cloud/values';
import { AccessControl } from '#backend/engine/access/access-control';
import { CallerResolver } from '#backend/services/auth/caller-resolver';
import { publicView, type Rules } from '#backend/engine/access/rules';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { TestClient } from '#backend/testing/test-client';
import { startWebSocketServer } from './websocket-server.ts';

const store = await openTestStore();
const openToAll: Rules<object> = {
  view: publicView,
  create: () => true,
  update: () => true,
  delete: () => true,
};
const staffOnly: Rules<object, string> = { view: ({ role }) => (role === 'manager' ? role : undefined) };
const own: Rules<{ owner: string }, string> = {
  view: ({ uid }) => uid,
  scope: uid => [['owner', '==', uid]],
};
let slowWork = async () => {};

async function open(settings: { patience?: number; room?: number } = {}) {
  const server = createServer();
  const endAll = startWebSocketServer(
    server,
    {
      store,
      access: new AccessControl({ 'open/{id}': openToAll, 'staff/{id}': staffOnly, 'own/{id}': own }),
      callers: new CallerResolver(store),
      handleRpc: async (request, visit) => {
        if (request.do === 'resume') visit.uid = request.session;
        else if (request.do === 'signOut') visit.uid = undefined;
        else if (request.do === 'call') await slowWork();
        else throw new ApiError('signed-out', 'Sign in first');
        return visit.uid;
      },
    },
    { behindProxy: false, ...settings },
  );
  await new Promise<void>(up => server.listen(0, '127.0.0.1', up));
  afterAll(() => {
    endAll();
    server.close();
  });
  return { server, address: `ws://127.0.0.1:${(server.address() as AddressInfo).port}/cloud` };
}

const { address } = await open();
const put = (path: string, data: object) => store.transaction(tx => tx.set(path, data));

it('answers in order, and does not let a slow function hold the others up', async () => {
  const client = await TestClient.open(address);
  const order: string[] = [];
  const note = (what: string) => () => order.push(what);
  let finishSlowWork = () => {};
  slowWork = () => new Promise<void>(finish => (finishSlowWork = finish));
  await Promise.all([
    client.ask({ do: 'call', name: 'slow', argument: null }).then(note('function')),
    client.write('open/1', { at: fieldOp.now, count: fieldOp.increment(1) }).then(note('write')),
    client.ask({ do: 'read', path: 'open/1' }).then(document => {
      expect(document).toEqual({ id: '1', data: { at: expect.any(Date), count: 1 } });
      order.push('read');
      finishSlowWork();
    }),
    client.ask({ do: 'ping' }).then(note('ping')),
  ]);
  expect(order).toEqual(['ping', 'write', 'read', 'function']);
});

it('does only some of what one client asks for at a time', async () => {
  const client = await TestClient.open(address);
  let atWork = 0;
  let most = 0;
  slowWork = async () => {
    most = Math.max(most, ++atWork);
    await breathe();
    atWork--;
  };
  const call = () => client.ask({ do: 'call', name: 'slow', argument: null });
  await Promise.all(Array.from({ length: 200 }, call));
  expect(most).toBeLessThan(50);
});

it('hears the others while it carries out a long request', async () => {
  const [client, other] = [await TestClient.open(address), await TestClient.open(address)];
  const writes = Array.from(
    { length: 300 },
    (_, id) => ({ kind: 'set', path: `open/long-${id}`, data: {} }) as const,
  );
  let isWritten = false;
  const written = client.ask({ do: 'write', writeId: 'long', writes }).then(() => (isWritten = true));
  let heard = 0;
  for (; !isWritten; heard++) await other.ask({ do: 'ping' });
  await written;
  expect(heard).toBeGreaterThan(100);
});

it('finds a text that was cut off in the middle of an emoji as it was stored', async () => {
  const client = await TestClient.open(address);
  const name = 'tea \ud83d';
  await client.write('open/cut', { name });
  const query = { where: [['name', '==', name]] } as const;
  expect(await client.ask({ do: 'list', collection: 'open', query })).toHaveLength(1);
});

it('shows lists to the person who is there now, under the same number', async () => {
  await put('own/1', { owner: 'asha' });
  await put('own/2', { owner: 'ravi' });
  const client = await TestClient.open(address);
  const lists: string[] = [];
  await client.watch('own', {}, rows => lists.push(rows.map(({ id }) => id).join(' ')));
  await client.ask({ do: 'resume', session: 'asha' });
  await vi.waitFor(() => expect(lists).toEqual(['', '1']));
  await client.ask({ do: 'resume', session: 'ravi' });
  await put('own/3', { owner: 'ravi' });
  await vi.waitFor(() => expect(lists).toEqual(['', '1', '2', '2 3']));
  await client.ask({ do: 'signOut' });
  await vi.waitFor(() => expect(lists.at(-1)).toBe(''));
});

it('takes no second list under a number, since nobody could end the first one any more', async () => {
  const client = await TestClient.open(address);
  const number = await client.watch('open', {}, () => {});
  const refused = new Promise<string>(hear =>
    client.socket.on('message', (text: Buffer) => text.includes('"refused"') && hear(String(text))),
  );
  client.socket.send(JSON.stringify({ id: number, do: 'watch', collection: 'open', query: {} }));
  expect(await refused).toContain(`"id":${number},"refused":"invalid"`);
});

it('lets grants, roles and blocks count at once, on open connections too', async () => {
  const manager = { active: true, permissions: [] };
  await put('staff/1', {});
  await put('users/mani', { role: 'manager' });
  await put('features/managers/managersList/mani', manager);
  const client = await TestClient.open(address);
  await client.ask({ do: 'resume', session: 'mani' });
  const lists: number[] = [];
  await client.watch('staff', {}, rows => lists.push(rows.length));

  await put('features/managers/managersList/mani', { ...manager, active: false });
  await expect(client.ask({ do: 'list', collection: 'staff', query: {} })).rejects.toMatchObject({
    code: 'denied',
  });
  await vi.waitFor(() => expect(lists).toEqual([1, 0]));

  await put('features/managers/managersList/mani', manager);
  await vi.waitFor(() => expect(lists).toEqual([1, 0, 1]));

  await put('block/mani', { deleteData: false });
  await vi.waitFor(() => expect(client.notices).toEqual([{ signedOut: 'blocked' }]));
  expect(lists).toEqual([1, 0, 1, 0]);
});

it('refuses clearly what it cannot do, and nobody else notices', async () => {
  const witness = await TestClient.open(address);
  let seen = 0;
  await witness.watch<{ count: number }>(
    'open',
    { where: [['$id', '==', 'seen']] },
    ([row]) => (seen = row?.count ?? 0),
  );
  const expectQuick = async () => {
    const begun = performance.now();
    const before = seen;
    await witness.write('open/seen', { count: fieldOp.increment(1) });
    await vi.waitFor(() => expect(seen).toBe(before + 1), { interval: 2 });
    expect(performance.now() - begun).toBeLessThan(2000);
  };

  const client = await TestClient.open(address);
  const list = (query: unknown) => ({ do: 'list', collection: 'open', query }) as never;
  const write = (writes: unknown) => ({ do: 'write', writeId: 'w', writes }) as never;
  const refusals: [request: Parameters<TestClient['ask']>[0], code: string][] = [
    [{ do: 'dance' } as never, 'invalid'],
    [{ do: 'read', path: 'secrets/1' }, 'denied'],
    [{ do: 'read', path: 'open/../secrets/1' }, 'invalid'],
    [{ do: 'read', path: 7 as never }, 'invalid'],
    [{ do: 'watch', collection: 'staff', query: {} }, 'denied'],
    [list(null), 'invalid'],
    [list({ where: [['a', 'like', 'b']] }), 'invalid'],
    [list({ where: [['$id', '==', 7]] }), 'invalid'],
    [list({ where: [['$id', 'has', 'a']] }), 'invalid'],
    [write([{ kind: 'burn', path: 'open/1' }]), 'invalid'],
    [write([{ kind: 'merge', path: 'open/1', data: 'text' }]), 'invalid'],
    [
      write([{ kind: 'set', path: 'open/1', data: { createdAt: randomBytes(4000).toString('hex') } }]),
      'too-large',
    ],
    [write([{ kind: 'set', path: 'open/1', data: { a: 'x'.repeat(MAX_DOCUMENT_BYTES) } }]), 'too-large'],
    [{ do: 'identityToken' }, 'signed-out'],
  ];
  for (const [request, code] of refusals)
    await expect(client.ask(request), JSON.stringify(request).slice(0, 100)).rejects.toMatchObject({ code });
  await expectQuick();

  const deep = `{"id":1,"do":"write","writeId":"w","writes":[{"kind":"set","path":"open/1","data":{"a":${'['.repeat(20_000)}`;
  for (const [frame, code] of [
    ['no json', 1007],
    ['{"do":"ping"}', 1007],
    [deep, 1007],
    ['x'.repeat(MAX_MESSAGE_BYTES + 1), 1009],
  ] as const) {
    const rude = await TestClient.open(address);
    rude.socket.send(frame);
    expect(await rude.closed).toBe(code);
  }
  await expectQuick();
});

const large = { where: [['$id', '==', 'large']] } as const;

/** One change after the other has been told: quick ones would be told as one, which the network has room for. */
async function fill(times: number) {
  const padding = randomBytes(750_000).toString('base64'); // that cannot be packed
  const witness = await TestClient.open(address);
  let told: number | undefined;
  await witness.watch<{ n: number }>('open', large, ([row]) => (told = row?.n));
  for (let n = 1; n <= times; n++) {
    await put('open/large', { n, padding });
    await vi.waitFor(() => expect(told).toBe(n), { interval: 5, timeout: 10_000 });
  }
  witness.socket.close();
}

it('keeps little for a client that stops reading, and tells it the newest when it reads again', async () => {
  const client = await TestClient.open(address);
  const news: number[] = [];
  await client.watch<{ n: number }>('open', large, ([row]) => row && news.push(row.n));
  client.socket.pause();
  await fill(20);
  client.socket.resume();
  await vi.waitFor(() => expect(news.at(-1)).toBe(20), { timeout: 10_000 });
  expect(news.length).toBeLessThan(20);
}, 60_000);

it('ends the connection of a client that never reads again, and not of one that has nothing to read', async () => {
  const patience = 300;
  const { server, address } = await open({ patience });
  const connections = () => new Promise(tell => server.getConnections((_, open) => tell(open)));
  const [idle, client] = [await TestClient.open(address), await TestClient.open(address)];
  await rest(3 * patience);
  expect(await connections()).toBe(2);

  await client.watch('open', large, () => {});
  client.socket.pause();
  await fill(20);
  await vi.waitFor(async () => expect(await connections()).toBe(1), { timeout: 20_000 });
  await idle.ask({ do: 'ping' });
}, 60_000);

it.each([true, false])('keeps no crowd of unfinished messages, packed: %s', async compress => {
  const { address } = await open({ room: 5_000_000 });
  const clients = await Promise.all(Array.from({ length: 8 }, () => TestClient.open(address)));
  let ended = 0;
  for (const { socket, closed } of clients) {
    socket.on('error', () => {});
    void closed.then(() => ended++);
    socket.send('x'.repeat(1_000_000), { fin: false, compress });
  }
  await vi.waitFor(() => expect(ended).toBe(3), { timeout: 5000 });
});
