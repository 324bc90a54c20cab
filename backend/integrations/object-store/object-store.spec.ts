import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, it, onTestFinished, vi } from 'vitest';
import { startS3Server } from '#backend/testing/start-s3-server';
import { FolderStore } from './folder-store.ts';
import { S3Store } from './s3-store.ts';

const folder = mkdtempSync(join(tmpdir(), 'shop-objects-'));
afterAll(() => rmSync(folder, { recursive: true }));
const { config } = await startS3Server();
const content = Buffer.from([0, 255, 13, 10]);

describe.each([
  ['a folder', new FolderStore(folder)],
  ['S3', new S3Store(config)],
])('objects in %s', (_, objects) => {
  it.each(['plain.png', 'चाय é.png', 'a+b (1) 100%?#.png'])('stores and removes "%s"', async name => {
    await objects.put(`names/${name}`, content);
    expect(await objects.get(`names/${name}`)).toEqual(content);
    await objects.remove('names');
    expect(await objects.get(`names/${name}`)).toBeUndefined();
  });

  it('removes a file or a folder, but not others that start with the same characters', async () => {
    const keys = ['profile/u1/a/1.png', 'profile/u10/1.png', 'profile/u2/1.png', 'profile/u2/1.png.png'];
    for (const key of keys) await objects.put(key, content);
    for (const key of ['profile/u1', 'profile/u2/1.png', 'profile/missing']) await objects.remove(key);
    const stored = await Promise.all(keys.map(key => objects.get(key)));
    expect(stored).toEqual([undefined, content, undefined, content]);
  });
});

it('has space for the first upload, before its folder exists', async () => {
  await new FolderStore(join(folder, 'new', 'files')).assertSpace(1);
});

it('stores no partial file when the disk fills up or the process ends while writing', async () => {
  const store = new FolderStore(folder);
  async function* writeHalf(end: () => Promise<void>) {
    yield content;
    await end();
  }
  const put = (end: () => Promise<void>) => store.put('partial/1.png', writeHalf(end) as unknown as Buffer);
  await expect(put(() => Promise.reject(new Error('ENOSPC')))).rejects.toThrow('ENOSPC');
  void put(() => new Promise(() => {}));
  const listFiles = () => readdirSync(folder, { recursive: true }).filter(name => name.includes('-'));
  await vi.waitFor(() => expect(listFiles()).toHaveLength(1));

  const restarted = new FolderStore(folder);
  expect(listFiles()).toEqual([]);
  expect(await restarted.get('partial/1.png')).toBeUndefined();
});

it.each([
  [{ secretAccessKey: 'wrong' }, '403 SignatureDoesNotMatch'],
  [{ bucketUrl: `${config.bucketUrl}-missing` }, '404 NoSuchBucket'],
])('reports %o as an error, not as a missing file', async (change, message) => {
  await expect(new S3Store({ ...config, ...change }).get('a.png')).rejects.toThrow(message);
});

// Uses a stub, because the test server fails on truncated listings and escapes XML twice.
it('removes a folder whose listing has several pages and escaped names', async () => {
  const keys = new Set(['big/1', 'big/a&b', `big/it's`]);
  const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async input => {
    const { method, url } = input as Request;
    if (method === 'DELETE') keys.delete(decodeURIComponent(url.slice(config.bucketUrl.length + 1)));
    const page = [...keys]
      .slice(0, 2)
      .map(key => `<Key>${key.replace('&', '&amp;').replace(`'`, '&#x27;')}</Key>`);
    return new Response(`<IsTruncated>${keys.size > 2}</IsTruncated>${page.join('')}`);
  });
  onTestFinished(() => fetch.mockRestore());
  await new S3Store(config).remove('big');
  expect(keys.size).toBe(0);
});
