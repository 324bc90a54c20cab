import { request } from 'node:http';
import { expect, it } from 'vitest';
import { startTestServer } from '#backend/testing/start-test-server';
import { getClientIp } from './client-ip.ts';

const shop = await startTestServer();

/** As `fetch` would not: with any host, and the path untouched. */
const get = (path: string, headers: Record<string, string> = {}, method = 'GET') =>
  new Promise<{ status: number; headers: Record<string, unknown> }>((answered, failed) =>
    request({ port: shop.port, path, headers, method }, answer => {
      answer.resume();
      answered({ status: answer.statusCode!, headers: answer.headers });
    })
      .on('error', failed)
      .end(),
  );

it.each<[what: string, headers: Record<string, string>, status: number]>([
  ['on this machine', {}, 200],
  ['through a proxy on it', { 'X-Forwarded-For': '203.0.113.5' }, 404],
  ['by a page that has its name point here', { Host: 'shop.example' }, 404],
])('shows the outbox when it is asked %s: %o', async (_, headers, status) => {
  expect((await get('/outbox', headers)).status).toBe(status);
});

it.each([
  ['/../package.json', 404],
  ['/assets/..%2f..%2f..%2fpackage.json', 400],
  ['/%00', 400],
  ['/%', 400],
  ['/missing.js', 404],
])('gives nothing away at %s', async (path, status) => {
  expect((await get(path)).status).toBe(status);
});

it.each([
  ['capacitor://localhost', 'capacitor://localhost'],
  ['https://localhost', 'https://localhost'],
  ['https://elsewhere.example', undefined],
])('lets pages from %s ask: %s', async (origin, allowed) => {
  const { status, headers } = await get('/search-getSearchKey/', { Origin: origin }, 'OPTIONS');
  expect(status).toBe(204);
  expect(headers['access-control-allow-origin']).toBe(allowed);
  expect(headers['access-control-allow-headers']).toBe(allowed && 'Authorization, Content-Type');
});

it.each([
  ['192.0.2.4', '192.0.2.5', false],
  ['2001:db8:1:2:3:4:5:6', '2001:db8:1:2::9', true],
  ['2001:db8::5:6', '2001:db8:0:1::5:6', false],
])('takes %s and %s for one place: %s', (one, other, same) => {
  const [first, second] = [one, other].map(address =>
    getClientIp({ headers: { 'x-forwarded-for': `198.51.100.1, ${address}` } } as never, true),
  );
  expect(first === second).toBe(same);
});
