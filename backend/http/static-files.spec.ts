import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliDecompressSync } from 'node:zlib';
import { afterAll, expect, it } from 'vitest';
import { StaticFiles } from './static-files.ts';
import type { HttpRequest } from './route.ts';

const folder = mkdtempSync(join(tmpdir(), 'app-files-'));
afterAll(() => rmSync(folder, { recursive: true }));
mkdirSync(join(folder, 'assets'));
const write = (name: string, text: string) => writeFileSync(join(folder, name), text);
const script = 'say("hello");'.repeat(1000);
write('index.html', '<p>first</p>');
write('main-LC7HINUH.js', script);
write('assets/no-products.png', 'picture');
write('assets/en.json', '{}');

const app = new StaticFiles(folder);
const ask = (path: string, headers: HttpRequest['headers'] = {}) =>
  app.serve({ path, headers } as HttpRequest);

it.each([
  ['/', 'no-cache'],
  ['/tabs/tabs/shop-categories', 'no-cache'],
  ['/main-LC7HINUH.js', 'public, max-age=31536000, immutable'],
  ['/assets/no-products.png', 'public, max-age=86400'],
  ['/assets/en.json', 'no-cache'],
])('lets browsers keep %s: %s', async (path, control) => {
  const { status = 200, headers } = await ask(path);
  expect({ status, control: headers?.['Cache-Control'] }).toEqual({ status: 200, control });
});

it('packs a file for browsers that can open it, also once it is packed tightly', async () => {
  for (let visit = 0; visit < 2; visit++) {
    const { headers, body } = await ask('/main-LC7HINUH.js', { 'accept-encoding': 'gzip, deflate, br' });
    expect(headers?.['Content-Encoding']).toBe('br');
    expect(String(brotliDecompressSync(body as Buffer))).toBe(script);
    await new Promise(done => setTimeout(done, 300));
  }
  expect(String((await ask('/main-LC7HINUH.js')).body)).toBe(script);
});

it('spares a second load, until there is a new build', async () => {
  const tag = String((await ask('/')).headers?.['ETag']);
  expect(await ask('/', { 'if-none-match': tag })).toMatchObject({ status: 304 });
  write('index.html', '<p>second</p>');
  utimesSync(join(folder, 'index.html'), new Date(), new Date(Date.now() + 5_000));
  expect(String((await ask('/', { 'if-none-match': tag })).body)).toBe('<p>second</p>');
});
