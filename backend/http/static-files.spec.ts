import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliDecompressSync } from 'node:zlib';
import { afterAll, expect, it } from 'vitest';
import { currentClient, runForClient } from '#backend/lib/current-client';
import { staticFileRoutes } from './static-files.ts';

const folder = mkdtempSync(join(tmpdir(), 'app-files-'));
afterAll(() => rmSync(folder, { recursive: true }));
mkdirSync(join(folder, 'assets'));
const write = (name: string, text: string) => writeFileSync(join(folder, name), text);
const script = 'say("hello");'.repeat(1000);
write('index.html', '<p>first</p>');
write('main-LC7HINUH.js', script);
write('assets/no-products.png', 'image');
write('assets/en.json', '{}');

let title = 'Eisen & Huber';
const logo = join(folder, 'own-logo');
const app = staticFileRoutes({
  folder,
  replacements: new Map([['assets/logo.png', logo]]),
  title: async () => title + (currentClient()?.account ?? ''),
});
const get = async (path: string, headers: Record<string, string> = {}) => app.request(path, { headers });

it.each([
  ['/', 'no-cache'],
  ['/tabs/tabs/shop-categories', 'no-cache'],
  ['/main-LC7HINUH.js', 'public, max-age=31536000, immutable'],
  ['/assets/no-products.png', 'public, max-age=86400'],
  ['/assets/en.json', 'no-cache'],
])('serves %s with Cache-Control: %s', async (path, cacheControl) => {
  const { status, headers } = await get(path);
  expect(status).toBe(200);
  expect(headers.get('Cache-Control')).toBe(cacheControl);
});

it('compresses a file for clients that accept Brotli, before and after the best quality is ready', async () => {
  for (let attempt = 0; attempt < 2; attempt++) {
    const response = await get('/main-LC7HINUH.js', { 'Accept-Encoding': 'gzip, deflate, br' });
    expect(response.headers.get('Content-Encoding')).toBe('br');
    expect(String(brotliDecompressSync(await response.arrayBuffer()))).toBe(script);
    await new Promise(resolve => setTimeout(resolve, 300));
  }
  expect(await (await get('/main-LC7HINUH.js')).text()).toBe(script);
});

it('responds with 304 to a matching ETag until the file changes', async () => {
  const conditional = { 'If-None-Match': (await get('/')).headers.get('ETag')! };
  expect((await get('/', conditional)).status).toBe(304);
  write('index.html', '<p>second</p>');
  utimesSync(join(folder, 'index.html'), new Date(), new Date(Date.now() + 5_000));
  expect(await (await get('/', conditional)).text()).toBe('<p>second</p>');
});

it('keeps a file in memory once, however many slashes its path has', async () => {
  const modifiedAt = new Date();
  const writeWithSameTime = (text: string) => {
    write('assets/hi.json', text);
    utimesSync(join(folder, 'assets/hi.json'), modifiedAt, modifiedAt);
  };
  writeWithSameTime('"cached"');
  await get('/assets/hi.json');
  writeWithSameTime('"loaded again"');
  expect(await (await get('/assets///hi.json')).text()).toBe('"cached"');
});

it('allows the page only its own inline script and the resources that its policy lists', async () => {
  write('page.html', '<script>say("hello")</script>');
  const policy = (await get('/page.html')).headers.get('Content-Security-Policy')!;
  const hash = createHash('sha256').update('say("hello")').digest('base64');
  expect(policy.split('; ')).toEqual(
    expect.arrayContaining(["default-src 'self'", `script-src 'self' 'sha256-${hash}'`]),
  );
});

it('writes the current title into the page, and serves replaced files', async () => {
  write('index.html', '<title>Shop</title>');
  utimesSync(join(folder, 'index.html'), new Date(), new Date(Date.now() + 10_000));
  expect(await (await get('/')).text()).toBe('<title>Eisen &#38; Huber</title>');
  title = '$& Sons';
  // In the server's own turn, because everybody waits for it.
  const response = await runForClient({ account: 'attacker', isStaff: false }, () => get('/'));
  expect(await response.text()).toBe('<title>$&#38; Sons</title>');

  write('assets/logo.png', 'built');
  write('own-logo', 'own');
  expect(await (await get('/assets/logo.png')).text()).toBe('own');
});
