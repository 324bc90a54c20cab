import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { endpoints, type AppRelease } from '#domain/cloud/protocol';
import { computeChecksum, shopImages } from './app-files.ts';
import { appReleaseRoutes } from './app-release-routes.ts';

const folder = mkdtempSync(join(tmpdir(), 'app-release-'));
afterAll(() => rmSync(folder, { recursive: true }));
mkdirSync(join(folder, 'assets'));
writeFileSync(join(folder, 'index.html'), '<head></head>');
writeFileSync(join(folder, 'assets/en.json'), '{}');

const routes = appReleaseRoutes(folder, 'https://shop.example');
const readRelease = async () => (await (await routes.request(endpoints.appRelease)).json()) as AppRelease;
const getFile = async (id: string, href: string) =>
  routes.request(`${endpoints.appRelease}/${id}?${new URLSearchParams({ href }).toString()}`);

it('offers all files with their checksums, and the page with the address of the server', async () => {
  const { id } = await readRelease();
  const manifest = await getFile(id, 'capawesome-live-update-manifest.json');
  const files = (await manifest.json()) as { href: string; checksum: string }[];
  expect(files.map(({ href }) => href)).toEqual(['assets/en.json', 'index.html', ...shopImages.keys()]);
  for (const { href, checksum } of files) {
    const response = await getFile(id, href);
    expect(response.headers.get('X-Checksum')).toBe(checksum);
    const content = Buffer.from(await response.arrayBuffer());
    expect(computeChecksum(content)).toBe(checksum);
    if (href === 'index.html')
      expect(String(content)).toContain('<meta name="backend" content="https://shop.example" />');
  }
});

it('sends no file of another release, and none outside of the app', async () => {
  const { id } = await readRelease();
  for (const [release, href] of [
    ['older', 'index.html'],
    [id, '../package.json'],
    [id, ''],
  ] as const)
    expect((await getFile(release, href)).status).toBe(404);
});
