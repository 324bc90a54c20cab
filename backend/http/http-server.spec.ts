import { request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { Hono } from 'hono';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { Database } from '#backend/engine/database/database';
import { startTestServer } from '#backend/testing/start-test-server';
import { healthRoute } from '#backend/api/health-route';
import { getClientIp, toHousehold } from './client-ip.ts';
import { createHttpServer } from './http-server.ts';
import type { HttpEnv } from './request.ts';

const server = await startTestServer();
const proxiedServer = await startTestServer({}, { behindProxy: true, host: '0.0.0.0' });

/** Unlike `fetch`, allows any Host header and does not normalize the path. */
const get = (path: string, headers: Record<string, string> = {}, method = 'GET') =>
  new Promise<{ status: number; headers: Record<string, unknown> }>((resolve, reject) =>
    request({ port: server.port, path, headers, method }, response => {
      response.resume();
      resolve({ status: response.statusCode!, headers: response.headers });
    })
      .on('error', reject)
      .end(),
  );

it.each<[source: string, headers: Record<string, string>, status: number]>([
  ['this machine', {}, 200],
  ['a local proxy', { 'X-Forwarded-For': '203.0.113.5' }, 404],
  ['a proxy that names only the protocol', { 'X-Forwarded-Proto': 'https' }, 404],
  ['a page of another site', { Origin: 'https://evil.example' }, 403],
  ['a DNS rebinding page', { Host: 'shop.example' }, 404],
])('serves the outbox only to local requests: %s', async (_, headers, status) => {
  expect((await get('/outbox', headers)).status).toBe(status);
  expect((await get('/outbox', headers, 'POST')).status).toBe(status === 200 ? 303 : status);
});

it('closes the outbox behind a proxy', async () => {
  expect((await fetch(`${proxiedServer.baseUrl}/outbox`)).status).toBe(404);
});

// Linux answers on all of 127.0.0.0/8, which shows the listening address without leaving the machine.
it.runIf(process.platform === 'linux')(
  'listens only on 127.0.0.1 in sandbox mode, unless a host is set',
  async () => {
    await expect(fetch(`http://127.0.0.2:${server.port}/health`)).rejects.toThrow();
    await fetch(`http://127.0.0.2:${proxiedServer.port}/health`);
  },
);

const builtApp = join(import.meta.dirname, '../../src'); // has an index.html, which is all that matters here
const getHealth = async (transaction: unknown, options: { appFolder?: string; timeoutMs?: number } = {}) => {
  const database = { transaction: transaction as Database['transaction'] };
  return (await healthRoute({ database, appFolder: builtApp, ...options }).request('/health')).status;
};

it.each<[state: string, transaction: () => Promise<never>]>([
  ['fails', () => Promise.reject(new Error('Connection refused'))],
  ['hangs', () => new Promise(() => {})],
])('reports that the shop is unavailable when the database %s', async (_, transaction) => {
  expect(await getHealth(transaction, { timeoutMs: 10 })).toBe(503);
});

it('reports that the shop is unavailable while there is no app to serve', async () => {
  const { transaction } = server.backend.store.database;
  expect(await getHealth(transaction, { appFolder: import.meta.dirname })).toBe(503);
});

it.each(['/healthz', '/readyz', '/metrics'])('has nothing for a monitor at %s', async path => {
  expect((await get(path)).status).toBe(404);
});

it('reports that the shop is unavailable while the disk of the database is full', async () => {
  const { database } = server.backend.store;
  expect(await getHealth(database.transaction)).toBe(200);
  const transactionOnFullDisk: Database['transaction'] = work =>
    database.transaction(async session => {
      await session.query('set local temp_file_limit = 100'); // Fails like a full disk.
      return work(session);
    });
  expect(await getHealth(transactionOnFullDisk)).toBe(503);
});

it('renders no demo images in a shop that was never seeded', async () => {
  expect((await get('/demo-pictures/1f96d/300.webp')).status).toBe(404);
});

it.each([
  ['/../package.json', 404],
  ['/assets/..%2f..%2f..%2fpackage.json', 400],
  ['/files/a%0a/..%2f..%2fpackage.json', 400],
  ['/%00', 400],
  ['/%', 400],
  ['/missing.js', 404],
])('exposes no file at %s', async (path, status) => {
  expect((await get(path)).status).toBe(status);
});

it.each([
  ['capacitor://localhost', 'capacitor://localhost'],
  ['https://localhost', 'https://localhost'],
  ['https://elsewhere.example', undefined],
])('responds to a CORS preflight from %s with allowed origin %s', async (origin, allowed) => {
  const { status, headers } = await get('/search-getSearchKey/', { Origin: origin }, 'OPTIONS');
  expect(status).toBe(204);
  expect(headers['access-control-allow-origin']).toBe(allowed);
  expect(headers['access-control-allow-headers']).toBe('Authorization,Content-Type');
});

it.each([
  ['GET', '/missing.js', 404],
  ['GET', '/%00', 400],
  ['POST', '/unknown', 404],
])('adds the CORS and security headers to the error response for %s %s', async (method, path, status) => {
  expect(await get(path, { Origin: 'https://localhost' }, method)).toMatchObject({
    status,
    headers: { 'access-control-allow-origin': 'https://localhost', 'x-content-type-options': 'nosniff' },
  });
});

it('limits the concurrent requests of one address, but not for long when they are slow', async () => {
  let [running, finish] = [0, () => {}];
  const finished = new Promise<void>(resolve => (finish = resolve));
  const route = new Hono<HttpEnv>().get('/slow', async c => {
    running++;
    await finished;
    return c.text('');
  });
  const slowServer = createHttpServer([route], { behindProxy: true });
  await new Promise<void>(resolve => slowServer.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void slowServer.close());
  const url = `http://127.0.0.1:${(slowServer.address() as AddressInfo).port}/slow`;
  const load = (address: string) => fetch(url, { headers: { 'X-Forwarded-For': address } });

  const responses = Array.from({ length: 30 }, () => load('192.0.2.1'));
  await vi.waitFor(() => expect(running).toBe(20));
  responses.push(load('192.0.2.2'));
  await vi.waitFor(() => expect(running).toBe(21));
  await vi.waitFor(() => expect(running).toBe(31));
  finish();
  expect((await Promise.all(responses)).every(({ ok }) => ok)).toBe(true);
});

it('rejects webhooks of an address that finishes none, and still receives those of others', async () => {
  const body = 'x'.repeat(250_000);
  const unfinished = { 'X-Forwarded-For': '192.0.2.6', 'Content-Length': body.length + 1 };
  const options = { port: proxiedServer.port, path: '/pay/webhook', method: 'POST', headers: unfinished };
  const statuses = Array.from({ length: 60 }, () => {
    const webhook = request({ ...options, agent: false }).on('error', () => {});
    onTestFinished(() => void webhook.destroy());
    webhook.write(body);
    return new Promise(resolve => webhook.on('response', ({ statusCode }) => resolve(statusCode)));
  });
  expect(await Promise.race(statuses)).toBe(429);
  const headers = { 'X-Forwarded-For': '192.0.2.7' };
  const { status } = await fetch(`${proxiedServer.baseUrl}/pay/webhook`, { method: 'POST', headers, body });
  expect(status).toBe(200);
});

it.each([
  ['192.0.2.4', '192.0.2.5', false],
  ['2001:db8:1:2:3:4:5:6', '2001:db8:1:2::9', true],
  ['2001:db8::5:6', '2001:db8:0:1::5:6', false],
  // Some proxies add the port.
  ['192.0.2.4:50123', '192.0.2.4', true],
  ['192.0.2.4:50123', '192.0.2.5:50123', false],
  ['[2001:db8:1:2::9]:50123', '2001:db8:1:2::8', true],
])('treats %s and %s as the same client: %s', (one, other, same) => {
  const [first, second] = [one, other].map(address =>
    getClientIp({ headers: { 'x-forwarded-for': `198.51.100.1, ${address}` } } as never, true),
  );
  expect(first === second).toBe(same);
});

it.each([
  ['192.0.2.4', '192.0.2.4'],
  ['2001:db8:1:12ff', '2001:db8:1:12'],
  ['2001:db8:1:2', '2001:db8:1:0'],
  ['', '0'],
])('lets the guests of %s take turns with those of the network %s', (address, network) => {
  expect(toHousehold(address)).toBe(network);
});
