import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, request, type Server } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import zlib, { constants, deflateRawSync } from 'node:zlib';
import { WebSocket } from 'ws';
import { afterAll, expect, it, onTestFinished, vi } from 'vitest';
import { MAX_DOCUMENT_BYTES, MAX_MESSAGE_BYTES, TRY_AGAIN_LATER } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fieldOp } from '#domain/cloud/values';
import type { AnyPath } from '#domain/cloud/document-types';
import { AccessControl } from '#backend/engine/access/access-control';
import { CallerResolver } from '#backend/services/auth/caller-resolver';
import { publicView, type Rules } from '#backend/engine/access/rules';
import { TokenSigner } from '#backend/services/auth/tokens';
import { TimeSlice } from '#backend/lib/time-slice';
import { openTestStore } from '#backend/engine/testing/open-test-store';
import { TestClient } from '#backend/testing/test-client';
import { startWebSocketServer, type WebSocketServerOptions } from './websocket-server.ts';

const store = await openTestStore();
const openToAll: Rules<object> = {
  view: publicView,
  create: () => true,
  update: () => true,
  delete: () => true,
};
const staffOnly: Rules<object, string> = { view: ({ role }) => (role === 'manager' ? role : undefined) };
const ownerOnly: Rules<{ owner: string }, string> = {
  view: ({ uid }) => uid,
  scope: uid => [['owner', '==', uid]],
};
const tokens = new TokenSigner(randomBytes(32));
let slowWork = async () => {};

async function startServer(options: Partial<WebSocketServerOptions> = {}) {
  const server = createServer();
  const closeSockets = startWebSocketServer(
    server,
    {
      store,
      access: new AccessControl({ 'open/{id}': openToAll, 'staff/{id}': staffOnly, 'own/{id}': ownerOnly }),
      callers: new CallerResolver(store),
      sessions: { onEnd: () => () => {} },
      tokens,
      handleRpc: async (request, client) => {
        if (request.do === 'resume') client.switchUser(request.session);
        else if (request.do === 'signOut') client.switchUser();
        else if (request.do === 'call' || request.do === 'forgetDevice') await slowWork();
        else throw new ApiError('signed-out', 'Sign in first');
        return client.uid;
      },
    },
    { behindProxy: false, ...options },
  );
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  afterAll(() => {
    closeSockets();
    server.close();
  });
  return { server, address: `ws://127.0.0.1:${(server.address() as AddressInfo).port}/cloud` };
}

const countConnections = (server: Server) =>
  new Promise(resolve => server.getConnections((_, count) => resolve(count)));

const { address } = await startServer();
const put = (path: string, data: object) => store.transaction(tx => tx.set(path as AnyPath, data));

it('responds in order, without letting a slow function block later requests', async () => {
  const client = await TestClient.open(address);
  const order: string[] = [];
  const record = (label: string) => () => order.push(label);
  let finishSlowWork = () => {};
  slowWork = () => new Promise<void>(finish => (finishSlowWork = finish));
  await Promise.all([
    client.request({ do: 'call', name: 'slow', argument: undefined }).then(record('function')),
    client.write('open/1', { at: fieldOp.now, count: fieldOp.increment(1) }).then(record('write')),
    client.request({ do: 'read', path: 'open/1' }).then(document => {
      expect(document).toEqual({ id: '1', data: { at: expect.any(Date), count: 1 } });
      order.push('read');
      finishSlowWork();
    }),
    client.request({ do: 'ping' }).then(record('ping')),
  ]);
  expect(order).toEqual(['ping', 'write', 'read', 'function']);
});

it.each([
  ['one user', 'busy'],
  ['the guests of one address', undefined],
])('limits the concurrent requests of %s, on all connections together', async (_, session) => {
  const clients = await Promise.all(Array.from({ length: 5 }, () => TestClient.open(address)));
  if (session) for (const client of clients) await client.request({ do: 'resume', session });
  let running = 0;
  let maxRunning = 0;
  let reachLimit = () => {};
  const limitReached = new Promise<void>(resolve => (reachLimit = resolve));
  slowWork = async () => {
    maxRunning = Math.max(maxRunning, ++running);
    if (running === 20) reachLimit();
    await limitReached;
    await sleep(50);
    running--;
  };
  onTestFinished(() => void (slowWork = async () => {}));
  const call = (client: TestClient) => client.request({ do: 'call', name: 'slow', argument: null });
  await Promise.all(Array.from({ length: 200 }, (_, index) => call(clients[index % clients.length]!)));
  expect(maxRunning).toBe(20);
});

type Request = Parameters<TestClient['request']>[0];

it.each<[request: string, short: Request, long: Request]>([
  ['a read', { do: 'read', path: 'open/1' }, { do: 'call', name: 'slow', argument: null }],
  [
    'a page of a list',
    { do: 'list', collection: 'open', query: { limit: 5 } },
    { do: 'list', collection: 'open', query: {} },
  ],
])('starts %s before the long requests that wait at the same address', async (_, short, long) => {
  slowWork = () => sleep(50);
  const query = store.database.query.bind(store.database);
  const slowQuery = vi.spyOn(store.database, 'query').mockImplementation(async (sql, values) => {
    if (/limit 1000/.test(sql)) await sleep(20);
    return query(sql, values);
  });
  onTestFinished(() => {
    slowWork = async () => {};
    slowQuery.mockRestore();
  });
  const clients = await Promise.all(Array.from({ length: 100 }, () => TestClient.open(address)));
  let finished = 0;
  const requests = clients.map(client => client.request(long).then(() => finished++));
  await vi.waitFor(() => expect(finished).toBeGreaterThan(0));
  await (await TestClient.open(address)).request(short);
  expect(finished).toBeLessThan(60);
  await Promise.all(requests);
  for (const { socket } of clients) socket.terminate();
});

it('serves other clients during a long write', async () => {
  const [client, other] = [await TestClient.open(address), await TestClient.open(address)];
  await other.request({ do: 'resume', session: 'other' });
  // Otherwise the number of pauses, and so of answers, would depend on the speed of the machine.
  const isSliceOver = vi.spyOn(TimeSlice.prototype, 'isOver', 'get').mockReturnValue(true);
  onTestFinished(() => isSliceOver.mockRestore());
  const writes = Array.from(
    { length: 500 },
    (_, id) => ({ kind: 'set', path: `open/long-${id}`, data: {} }) as const,
  );
  let isWritten = false;
  const written = client.request({ do: 'write', writeId: 'long', writes }).finally(() => (isWritten = true));
  let pongs = 0;
  for (; !isWritten; pongs++) await other.request({ do: 'ping' });
  await written;
  expect(pongs).toBeGreaterThan(50); // Without pauses, there would be 5.
});

it('matches a string that was truncated in the middle of an emoji', async () => {
  const client = await TestClient.open(address);
  const name = 'tea \ud83d';
  await client.write('open/cut', { name });
  const query = { where: [['name', '==', name]] } as const;
  expect(await client.request({ do: 'list', collection: 'open', query })).toHaveLength(1);
});

it('switches a live query to the current user, keeping its id', async () => {
  await put('own/1', { owner: 'asha' });
  await put('own/2', { owner: 'ravi' });
  const client = await TestClient.open(address);
  const lists: string[] = [];
  await client.watch('own', {}, rows => lists.push(rows.map(({ id }) => id).join(' ')));
  await client.request({ do: 'resume', session: 'asha' });
  await vi.waitFor(() => expect(lists).toEqual(['', '1']));
  await client.request({ do: 'resume', session: 'ravi' });
  await vi.waitFor(() => expect(lists.at(-1)).toBe('2'));
  await put('own/3', { owner: 'ravi' });
  await vi.waitFor(() => expect(lists).toEqual(['', '1', '2', '2 3']));
  await client.request({ do: 'signOut' });
  await vi.waitFor(() => expect(lists.at(-1)).toBe(''));
});

it('opens a live query as the current user when the user changes meanwhile', async () => {
  await put('own/1', { owner: 'asha' });
  await put('own/2', { owner: 'ravi' });
  const client = await TestClient.open(address);
  await client.request({ do: 'resume', session: 'asha' });
  const { database } = store;
  const query = database.query.bind(database);
  let hasChanged = () => {};
  const changed = new Promise<void>(resolve => (hasChanged = resolve));
  const slowQuery = vi.spyOn(database, 'query').mockImplementation(async (sql, values) => {
    if (values?.[0] === 'own') await changed;
    return query(sql, values);
  });
  onTestFinished(() => slowQuery.mockRestore());

  const lists: string[] = [];
  const opened = client.watch('own', {}, rows => lists.push(rows.map(({ id }) => id).join(' ')));
  await client.request({ do: 'resume', session: 'ravi' });
  await client.request({ do: 'read', path: 'open/1' }); // as ravi
  hasChanged();
  await opened;
  await vi.waitFor(() => expect(lists).toEqual([expect.stringContaining('2')]));
});

it('rejects a duplicate live query id, which would leak the first subscription', async () => {
  const client = await TestClient.open(address);
  const queryId = await client.watch('open', {}, () => {});
  const rejection = new Promise<string>(resolve =>
    client.socket.on('message', (text: Buffer) => text.includes('"error"') && resolve(String(text))),
  );
  client.socket.send(JSON.stringify({ id: queryId, do: 'watch', collection: 'open', query: {} }));
  expect(await rejection).toContain(`"id":${queryId},"error":"invalid"`);
});

it('applies permission, role and block changes to open connections immediately', async () => {
  const manager = { active: true, permissions: [] };
  await put('staff/1', {});
  await put('users/mani', { role: 'manager' });
  await put('features/managers/managersList/mani', manager);
  const client = await TestClient.open(address);
  await client.request({ do: 'resume', session: 'mani' });
  const lists: number[] = [];
  await client.watch<{ name: string }>('staff', {}, rows => lists.push(rows.length));

  await put('features/managers/managersList/mani', { ...manager, active: false });
  await expect(client.request({ do: 'list', collection: 'staff', query: {} })).rejects.toMatchObject({
    code: 'denied',
  });
  await vi.waitFor(() => expect(lists).toEqual([1, 0]));

  await put('features/managers/managersList/mani', manager);
  await vi.waitFor(() => expect(lists).toEqual([1, 0, 1]));

  await put('block/mani', { deleteData: false });
  await vi.waitFor(() => expect(client.events).toEqual([{ signedOut: 'blocked' }]));
  expect(lists).toEqual([1, 0, 1, 0]);
});

it('sends no update to a blocked user whose pending requests delay the block', async () => {
  let finishWork = () => {};
  const work = new Promise<void>(resolve => (finishWork = resolve));
  slowWork = () => work;
  onTestFinished(() => void (slowWork = async () => {}));
  const watchAs = async (uid: string) => {
    await put(`users/${uid}`, { role: 'manager' });
    await put(`features/managers/managersList/${uid}`, { active: true });
    const client = await TestClient.open(address);
    await client.request({ do: 'resume', session: uid });
    const names: (string | undefined)[] = [];
    await client.watch<{ name: string }>('staff', { where: [['name', '!=', null]] }, rows =>
      names.push(rows.find(({ id }) => id === 'secret')?.name),
    );
    return { client, names };
  };
  await put('staff/secret', { name: 'old' });
  const [blocked, other] = [await watchAs('blocked'), await watchAs('other')];
  const calls = Array.from({ length: 21 }, () =>
    blocked.client.request({ do: 'call', name: 'slow', argument: null }),
  );
  await blocked.client.request({ do: 'ping' });

  await put('block/blocked', { deleteData: false });
  await put('staff/secret', { name: 'new' });
  await vi.waitFor(() => expect(other.names).toEqual(['old', 'new']));
  finishWork();
  await Promise.allSettled(calls);
  await vi.waitFor(() => expect(blocked.client.events).toEqual([{ signedOut: 'blocked' }]));
  expect(blocked.names).toEqual(['old', undefined]);
});

it('rejects invalid requests with an error code, without affecting other clients', async () => {
  const observer = await TestClient.open(address);
  let seen = 0;
  await observer.watch<{ count: number }>(
    'open',
    { where: [['$id', '==', 'seen']] },
    ([row]) => (seen = row?.count ?? 0),
  );
  const expectResponsive = async () => {
    const startedAt = performance.now();
    const before = seen;
    await observer.write('open/seen', { count: fieldOp.increment(1) });
    await vi.waitFor(() => expect(seen).toBe(before + 1), { interval: 2 });
    expect(performance.now() - startedAt).toBeLessThan(2000);
  };

  const client = await TestClient.open(address);
  await client.request({ do: 'resume', session: 'asha' }); // guests can send no large documents
  const list = (query: unknown) => ({ do: 'list', collection: 'open', query }) as never;
  const write = (writes: unknown) => ({ do: 'write', writeId: 'w', writes }) as never;
  const cases: [request: Parameters<TestClient['request']>[0], code: string][] = [
    [{ do: 'dance' } as never, 'invalid'],
    [{ do: { toString: 1 } } as never, 'invalid'],
    [{ do: 'resume', session: 7 as never }, 'invalid'],
    [{ do: 'signInWithProvider', provider: 'constructor' as never, credential: '' }, 'invalid'],
    [{ do: 'read', path: 'secrets/1' }, 'denied'],
    [{ do: 'read', path: 'open/../secrets/1' }, 'invalid'],
    [{ do: 'read', path: 7 as never }, 'invalid'],
    [{ do: 'watch', collection: 'staff', query: {} }, 'denied'],
    [list(null), 'invalid'],
    [list({ where: [['a', 'like', 'b']] }), 'invalid'],
    [list({ where: [['$id', '==', 7]] }), 'invalid'],
    [list({ where: [['$id', 'has', 'a']] }), 'invalid'],
    [list({ where: [['a', '==']] }), 'invalid'],
    [list({ where: [['a', 'in', 'b']] }), 'invalid'],
    [list({ limit: 0 }), 'invalid'],
    [list({ where: [['a', '==', 'x'.repeat(20_000)]] }), 'invalid'],
    [write([{ kind: 'set', path: 'open/1', data: fieldOp.increment(5) }]), 'invalid'],
    [write([{ kind: 'update', path: 'open/1', data: { ['a.'.repeat(3000) + 'a']: 1 } }]), 'invalid'],
    [write(Array(501).fill({ kind: 'delete', path: 'open/1' })), 'invalid'],
    [write([{ kind: 'burn', path: 'open/1' }]), 'invalid'],
    [write([{ kind: 'merge', path: 'open/1', data: 'text' }]), 'invalid'],
    [write([{ kind: 'set', path: 'open/1', data: { at: { $time: 1e300 } } }]), 'invalid'],
    [
      write([{ kind: 'set', path: 'open/1', data: { createdAt: randomBytes(4000).toString('hex') } }]),
      'too-large',
    ],
    [write([{ kind: 'set', path: 'open/1', data: { a: 'x'.repeat(MAX_DOCUMENT_BYTES) } }]), 'too-large'],
    [{ do: 'identityToken' }, 'signed-out'],
  ];
  for (const [request, code] of cases)
    await expect(client.request(request), JSON.stringify(request).slice(0, 100)).rejects.toMatchObject({
      code,
    });
  const asGuest = observer.request(list({ where: Array(7).fill(['a', '!=', 1]) }));
  await expect(asGuest).rejects.toMatchObject({ code: 'invalid' });
  await expectResponsive();

  const deeplyNested = `{"id":1,"do":"write","writeId":"w","writes":[{"kind":"set","path":"open/1","data":{"a":${'['.repeat(20_000)}`;
  for (const [frame, code] of [
    ['no json', 1007],
    ['{"do":"ping"}', 1007],
    [deeplyNested, 1007],
    [`${deeplyNested}${']'.repeat(20_000)}}}]}`, 1007],
    [`{"id":1,"do":"ping","padding":[${'0,'.repeat(300_000)}0]}`, 1007],
    [`{"id":1,"do":"ping","padding":"${'x'.repeat(2_000_000)}"}`, 1009],
    ['x'.repeat(MAX_MESSAGE_BYTES + 1), 1009],
  ] as const) {
    const offender = await TestClient.open(address);
    offender.socket.send(frame);
    expect(await offender.closed).toBe(code);
  }
  await expectResponsive();
});

it("blames the client for a number that JSON cannot hold, but not for an error in the server's own code", async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  slowWork = async () => void new Date(NaN).toISOString();
  onTestFinished(() => {
    logged.mockRestore();
    slowWork = async () => {};
  });
  const { socket } = await TestClient.open(address);
  const call = async (argument: string) => {
    socket.send(`{"id":1,"do":"call","name":"slow","argument":${argument}}`);
    return String((await once(socket, 'message'))[0]);
  };
  expect(await call('[1e999]')).toContain('"error":"invalid"');
  expect(logged).not.toHaveBeenCalled();
  expect(await call('[1]')).toContain('"error":"internal"');
  expect(logged.mock.lastCall!.join()).toContain('Invalid time value');
});

it('keeps serving live queries when one of them names an inherited property', async () => {
  const client = await TestClient.open(address);
  await client.watch('open', { where: [['constructor.caller', '==', 1]] }, () => {});
  await client.watch('open', { orderBy: ['constructor.caller', 'ascending'] }, () => {});
  let ids: string[] = [];
  await client.watch('open', { where: [['kind', '==', 'tea']] }, rows => (ids = rows.map(({ id }) => id)));
  await put('open/tea', { kind: 'tea' });
  await vi.waitFor(() => expect(ids).toEqual(['tea']));
  client.socket.close();
});

it('adds and removes many array items in linear time', async () => {
  const client = await TestClient.open(address);
  const items = Array.from({ length: 50_000 }, (_, index) => index);
  const startedAt = process.cpuUsage();
  await client.write('open/list', { items: { $add: items } });
  await client.write('open/list', { items: { $remove: items.slice(1) } });
  // Comparing every pair of items would take about a minute.
  expect(process.cpuUsage(startedAt).user / 1e6).toBeLessThan(5);
  expect(await store.read('open/list')).toMatchObject({ items: [0] });
});

it("limits a connection's live queries and the documents in them, and drops unknown query fields", async () => {
  await store.transaction(async tx => {
    for (let id = 0; id < 200; id++) await tx.set(`own/many-${id}`, { owner: 'many' });
  });
  const watch = vi.spyOn(store.live, 'watch');
  const countAdmitted = async (limit: number) => {
    const client = await TestClient.open(address);
    await client.request({ do: 'resume', session: 'many' });
    const query = { limit, padding: 'x' };
    const results = await Promise.allSettled(
      Array.from({ length: 150 }, () => client.watch('own', query, () => {})),
    );
    await client.request({ do: 'ping' });
    client.socket.close();
    return results.filter(({ status }) => status === 'fulfilled').length;
  };
  expect(await countAdmitted(1)).toBe(100);
  expect(await countAdmitted(200)).toBe(30);
  expect(watch.mock.lastCall![0].query).not.toHaveProperty('padding');
  watch.mockRestore();
});

/** Returns the open socket, or the HTTP status that rejected it. */
const tryConnect = (url: string, headers: Record<string, string>) =>
  new Promise<WebSocket | number>(resolve => {
    const socket = new WebSocket(url, { headers });
    socket.on('open', () => resolve(socket));
    socket.on('error', ({ message }) => resolve(Number(/\d{3}/.exec(message)?.[0])));
  });

it("rejects a guest's large message before it has arrived, and decompresses no more of it", async () => {
  const client = await TestClient.open(address);
  client.socket.send(' '.repeat(2_000_000), { fin: false, compress: true });
  expect(await client.closed).toBe(1009);
});

it('keeps serving others while one address sends messages that expand a thousandfold', async () => {
  const { address } = await startServer({ behindProxy: true });
  const connect = (ip: string) => TestClient.open(address, { 'X-Forwarded-For': ip });
  const request = `{"id":1,"do":"read","path":"open/1","padding":"${'x'.repeat(900_000)}"}`;
  const content = deflateRawSync(request, { finishFlush: constants.Z_SYNC_FLUSH }).subarray(0, -4);
  // A compressed text message with an empty mask.
  const frame = Buffer.concat([
    Buffer.from([0xc1, 0xfe, content.length >> 8, content.length & 0xff, 0, 0, 0, 0]),
    content,
  ]);
  const [observer, ...attackers] = await Promise.all([
    connect('203.0.113.1'),
    ...Array.from({ length: 50 }, () => connect('203.0.113.2')),
  ]);
  for (const { socket } of attackers)
    (socket as unknown as { _socket: Socket })._socket.write(Buffer.concat(Array(60).fill(frame)));
  await sleep(100);
  const startedAt = performance.now();
  // Long enough to be compressed, as most requests of a browser are.
  await observer.request({
    do: 'list',
    collection: 'open',
    query: { where: [['a', '==', 'x'.repeat(2000)]] },
  });
  expect(performance.now() - startedAt).toBeLessThan(1000);
  for (const { socket } of attackers) socket.terminate();
});

it('keeps only some of the compressors that hundreds of clients have needed', async () => {
  const createCompressor = vi.spyOn(zlib, 'createDeflateRaw');
  onTestFinished(() => createCompressor.mockRestore());
  await put('open/long', { text: 'x'.repeat(2000) });
  const clients = await Promise.all(Array.from({ length: 300 }, () => TestClient.open(address)));
  const read = (client: TestClient) => client.request({ do: 'read', path: 'open/long' });
  await Promise.all(clients.map(read));
  expect(createCompressor).toHaveBeenCalledTimes(300);
  const kept = createCompressor.mock.results.filter(({ value }) => !(value as zlib.DeflateRaw).destroyed);
  expect(kept).toHaveLength(250);
  for (const client of clients) expect(await read(client)).toMatchObject({ id: 'long' });
  for (const { socket } of clients) socket.terminate();
});

it('closes the oldest guest of an address that has too many connections, and keeps nobody out', async () => {
  const { address } = await startServer({ behindProxy: true, maxConnectionsPerIp: 3 });
  let subnet = 0;
  const open = (ip = `2001:db8:1:${subnet++}00::1`, device?: string) =>
    TestClient.open(address, { 'X-Forwarded-For': ip }, device);
  const knownDevice = tokens.sign('device', ['a number'], 10_000);
  const known = await open(undefined, knownDevice);
  const user = await open();
  await user.request({ do: 'resume', session: 'asha' });
  const [oldest, second, third] = [await open(), await open(), await open()];
  expect(await oldest.closed).toBe(TRY_AGAIN_LATER);
  third.socket.close();
  await third.closed;
  const others = [await open(), await open('2001:db8:2::1'), await open('::1%a:b:c:d:e:f:g:h:i')];
  for (const client of [known, user, second, ...others])
    expect(await Promise.race([client.request({ do: 'ping' }), client.closed])).not.toBe(TRY_AGAIN_LATER);
});

it('lets a guest in at an address where users have all connections', async () => {
  const { address } = await startServer({ maxConnectionsPerIp: 3 });
  for (const session of ['asha', 'ben', 'carla'])
    await (await TestClient.open(address)).request({ do: 'resume', session });
  const guest = await TestClient.open(address);
  expect(await Promise.race([guest.request({ do: 'ping' }), guest.closed])).not.toBe(TRY_AGAIN_LATER);
});

const publicServer = await startServer({ publicUrl: 'https://shop.example' });

it.each<[page: string, headers: Record<string, string>, isAllowed: boolean]>([
  ['the shop itself', { Origin: 'https://www.shop.example', Host: 'www.shop.example' }, true],
  ['the shop, through a proxy that replaces the host', { Origin: 'https://shop.example' }, true],
  ['the iOS app', { Origin: 'capacitor://localhost', Host: 'shop.example' }, true],
  ['the development server', { Origin: 'http://localhost:8100' }, true],
  ['another site', { Origin: 'https://evil.example' }, false],
  ['a sandboxed frame', { Origin: 'null' }, false],
  ["a program on the visitor's machine", { Origin: 'http://localhost:8100', Host: 'shop.example' }, false],
])('checks the origin of a connection from %s', async (_, headers, isAllowed) => {
  expect(await tryConnect(publicServer.address, headers)).toEqual(isAllowed ? expect.any(WebSocket) : 403);
});

const large = { where: [['$id', '==', 'large']] } as const;

/** Waits for each update before the next write: rapid writes would be merged into one that fits the network buffers. */
async function writeLargeUpdates(times: number) {
  const padding = randomBytes(750_000).toString('base64'); // incompressible
  const observer = await TestClient.open(address);
  let received: number | undefined;
  await observer.watch<{ n: number }>('open', large, ([row]) => (received = row?.n));
  for (let n = 1; n <= times; n++) {
    await put('open/large', { n, padding });
    await vi.waitFor(() => expect(received).toBe(n), { interval: 5 });
  }
  observer.socket.close();
}

it('skips updates while a client is not reading, and sends the latest state when it resumes', async () => {
  // Longer than the writes take on a busy machine.
  const { address } = await startServer({ sendTimeoutMs: 600_000 });
  const client = await TestClient.open(address);
  const updates: number[] = [];
  await client.watch<{ n: number }>('open', large, ([row]) => row && updates.push(row.n));
  client.socket.pause();
  await writeLargeUpdates(20);
  client.socket.resume();
  await vi.waitFor(() => expect(updates.at(-1)).toBe(20));
  expect(updates.length).toBeLessThan(20);
});

it('disconnects a client that stops reading, but not an idle one', async () => {
  const sendTimeoutMs = 300;
  const { server, address } = await startServer({ sendTimeoutMs });
  const [idle, client] = [await TestClient.open(address), await TestClient.open(address)];
  await sleep(3 * sendTimeoutMs);
  expect(await countConnections(server)).toBe(2);

  await client.watch<{ n: number }>('open', large, () => {});
  client.socket.pause();
  await writeLargeUpdates(20);
  await vi.waitFor(async () => expect(await countConnections(server)).toBe(1));
  await idle.request({ do: 'ping' });
});

it.each([
  ['leaves too much unread', 70_000_000, 30_000_000, 1],
  ['keeps too many requests open', 50_000, undefined, 1],
  ['sends bodies that can consist of tiny chunks', 250_000, undefined, 1000],
])('closes HTTP connections of an address that %s', async (_, maxBufferBytesPerIp, fileSize, bodySize) => {
  const { server, address } = await startServer({ maxBufferBytesPerIp });
  server.on('request', (_, response) => fileSize && response.end(Buffer.alloc(fileSize)));
  const readers = Array.from({ length: 5 }, () => {
    const reader = request(address.replace('ws', 'http'), { method: 'POST', agent: false });
    reader.on('response', response => response.pause()).on('error', () => {});
    reader.write('x'.repeat(bodySize));
    return reader;
  });
  await vi.waitFor(async () => expect(await countConnections(server)).toBe(2));
  for (const reader of readers) reader.destroy();
});

it.each<[what: string, maxBufferBytesPerIp: number, stored: number]>([
  ['carries out', 50_000_000, 20],
  ['drops, beyond the limit of an address,', 500_000, 0],
])('%s what a user has sent before closing the app', async (_, maxBufferBytesPerIp, stored) => {
  const { address } = await startServer({ maxBufferBytesPerIp });
  const client = await TestClient.open(address);
  await client.request({ do: 'resume', session: 'leaving' });
  let finishSlowWork = () => {};
  slowWork = () => new Promise<void>(finish => (finishSlowWork = finish));
  const leave = (request: Promise<unknown>) => request.catch(() => {}); // without waiting for the response
  void leave(client.request({ do: 'forgetDevice', deviceToken: 'x' }));
  for (let count = 0; count < 20; count++)
    void leave(client.write(`open/note${count}`, { text: 'x'.repeat(50_000), limit: maxBufferBytesPerIp }));
  await vi.waitFor(() => expect(client.socket.bufferedAmount).toBe(0));
  client.socket.close();
  await sleep(600); // the server looks four times a second
  finishSlowWork();
  await sleep(500); // enough for some of them
  const listNotes = async () =>
    (await store.list('open')).filter(
      document => 'limit' in document && document.limit === maxBufferBytesPerIp,
    );
  await expect.poll(listNotes).toHaveLength(stored);
});

it('frees the memory of the requests that it drops, although they still wait for others of their account', async () => {
  setFlagsFromString('--expose_gc');
  const collectGarbage = runInNewContext('gc') as () => void;
  const measure = () => {
    collectGarbage();
    return process.memoryUsage().arrayBuffers;
  };
  const { address } = await startServer({ maxBufferBytesPerIp: 4_000_000 });
  const resume = { do: 'resume', session: 'hoarder' } as const;
  const busy = await TestClient.open(address);
  await busy.request(resume);
  const finishWork: (() => void)[] = [];
  slowWork = () => new Promise<void>(finish => finishWork.push(finish));
  const calls = Array.from({ length: 20 }, () => busy.request({ do: 'call', name: 'slow', argument: null }));
  await vi.waitFor(() => expect(finishWork).toHaveLength(calls.length));
  const before = measure();
  for (let count = 0; count < 10; count++) {
    const client = await TestClient.open(address);
    await client.request(resume);
    client.write('open/hoard', { text: 'x'.repeat(3_000_000) }).catch(() => {}); // nobody waits for the response
    await vi.waitFor(() => expect(client.socket.bufferedAmount).toBe(0));
    client.socket.close();
  }
  await expect.poll(() => measure() - before).toBeLessThan(10_000_000);
  for (const finish of finishWork) finish();
  await Promise.all(calls);
});

it('serves the guests of an address at once after another has disconnected with thousands of requests', async () => {
  const { server, address } = await startServer({ behindProxy: true });
  const office = { 'X-Forwarded-For': '203.0.113.8' };
  const neighbor = await TestClient.open(address, office);
  const flood = await Promise.all(Array.from({ length: 200 }, () => TestClient.open(address, office)));
  let handled = 0;
  slowWork = async () => void handled++;
  onTestFinished(() => void (slowWork = async () => {}));
  for (let id = 1; id <= 25; id++)
    for (const { socket } of flood) socket.send(JSON.stringify({ id, do: 'call', name: 'slow' }));
  await neighbor.request({ do: 'read', path: 'open/none' });
  for (const { socket } of flood) socket.terminate();
  await vi.waitFor(async () => expect(await countConnections(server)).toBe(1));
  handled = 0;
  for (let count = 0; count < 20; count++) await neighbor.request({ do: 'read', path: 'open/none' });
  expect(handled).toBeLessThanOrEqual(20); // those that had started
  neighbor.socket.close();
});

it('closes only the connection with the largest results when live queries of an address take too much', async () => {
  const { address } = await startServer({ behindProxy: true });
  const office = { 'X-Forwarded-For': '203.0.113.9' };
  const [greedy, neighbor] = [await TestClient.open(address, office), await TestClient.open(address, office)];
  await put('open/poster', { text: 'x'.repeat(10_000) });
  await greedy.watch('open', { where: [['$id', '==', 'poster']] }, () => {});
  await neighbor.watch('open', { where: [['$id', '==', 'none']] }, () => {});
  const excess = vi
    .spyOn(store.live, 'excessBytes')
    .mockImplementation(({ account }) => (account === office['X-Forwarded-For'] ? 5000 : 0));
  await greedy.closed;
  excess.mockRestore();
  await neighbor.request({ do: 'ping' });
  neighbor.socket.close();
});

it.each([true, false])('limits the memory used by partial messages (compressed: %s)', async compress => {
  const { address } = await startServer({ maxReceiveBufferBytes: 5_000_000 });
  const clients = await Promise.all(Array.from({ length: 8 }, () => TestClient.open(address)));
  let ended = 0;
  for (const { socket, closed } of clients) {
    socket.on('error', () => {});
    void closed.then(() => ended++);
    socket.send('x'.repeat(1_000_000), { fin: false, compress });
  }
  await vi.waitFor(() => expect(ended).toBe(3));
});
