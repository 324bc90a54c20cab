import { setImmediate as nextTurn } from 'node:timers/promises';
import sharp from 'sharp';
import { describe, expect, it } from 'vitest';
import { guest, type Caller } from '#backend/engine/access/caller';
import { startS3Server } from '#backend/testing/start-s3-server';
import { startTestServer } from '#backend/testing/start-test-server';
import { FileStorage } from './file-storage.ts';
import { uploadRule } from './upload-rule.ts';
import { handleUpload } from './upload.ts';

const photo = sharp({ create: { width: 1200, height: 900, channels: 3, background: 'teal' } });
const dataUrl = (content: Buffer, type = 'image/png') => `data:${type};base64,${content.toString('base64')}`;

const image = dataUrl(await photo.clone().webp().toBuffer());
const script = dataUrl(
  Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"><script>alert(1)</script></svg>'),
);

const [s3, failingS3] = [await startS3Server(), await startS3Server()];
const servers = { 'a folder': await startTestServer(), S3: await startTestServer({ s3: s3.config }) };
const failingServer = await startTestServer({ s3: failingS3.config });

describe.each(Object.entries(servers))('files in %s', async (_, server) => {
  const { client, user } = await server.signIn('+919000000001');
  const token = await client.request<string>({ do: 'identityToken' });
  const ownPath = `profile/${user.uid}/images/1.png`;

  const upload = (path: string, body: string, bearer = token) =>
    fetch(`${server.baseUrl}/files/${path}`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${bearer}` },
      body,
    });

  const load = async (url: string) => {
    const response = await fetch(new URL(url, server.baseUrl));
    return { response, content: Buffer.from(await response.arrayBuffer()) };
  };

  it('serves an image with its detected content type under a unique, immutable URL', async () => {
    const jpeg = await photo.clone().jpeg().toBuffer();
    const [first, second] = await Promise.all([
      upload(ownPath, dataUrl(jpeg)),
      upload(ownPath, dataUrl(jpeg)),
    ]);
    const { url } = (await first.json()) as { url: string };
    expect(((await second.json()) as { url: string }).url).not.toBe(url);

    const { response, content } = await load(url);
    expect(await sharp(content).metadata()).toMatchObject({ format: 'jpeg', width: 1200 });
    expect(Object.fromEntries(response.headers)).toMatchObject({
      'content-type': 'image/jpeg',
      'cache-control': expect.stringContaining('immutable'),
      'access-control-allow-origin': '*',
      'x-content-type-options': 'nosniff',
    });
  });

  it('stores resized variants and runs onUploaded before responding', async () => {
    const rules = [
      uploadRule('offers/{id}/images/{name}', {
        allow: ({ role }) => role === 'admin',
        onUploaded: ({ mob, thumb }, [id], tx) =>
          tx.merge(`offers/${id}`, { image: { mob, thumb } } as object),
      }),
    ];
    const admin: Caller = { ...guest, uid: 'boss', role: 'admin' };
    const readDataUrl = async () => dataUrl(await photo.clone().png().toBuffer());
    const path = 'offers/o1/images/1.png';
    await handleUpload({ path, caller: admin, dataUrl: readDataUrl }, rules, server.backend);
    await expect(
      handleUpload({ path, caller: guest, dataUrl: readDataUrl }, rules, server.backend),
    ).rejects.toMatchObject({ code: 'denied' });

    const offer = (await server.backend.store.read('offers/o1')) as unknown as {
      image: Record<string, string>;
    };
    const widths = await Promise.all(
      ['mob', 'thumb'].map(
        async copy => (await sharp((await load(offer.image[copy]!)).content).metadata()).width,
      ),
    );
    expect(widths).toEqual([800, 300]);
  });

  it.each(['text/html', 'constructor'])(
    'serves a form attachment of the type %s as a download',
    async type => {
      const page = dataUrl(Buffer.from('<script>alert(1)</script>'), type);
      const { url } = (await (await upload(`forms/${user.uid}/1`, page)).json()) as { url: string };
      expect((await load(url)).response.headers.get('content-type')).toBe('application/octet-stream');
      expect((await upload('forms/other-user/1', page)).status).toBe(403);
    },
  );

  it('strips EXIF location data and applies the orientation', async () => {
    const gps = { IFD3: { GPSLatitudeRef: 'N', GPSLatitude: '9/1 58/1 0/1' } };
    const withGps = await photo.clone().withExif(gps).withMetadata({ orientation: 6 }).jpeg().toBuffer();
    const { url } = (await (await upload(ownPath, dataUrl(withGps))).json()) as { url: string };
    const { exif, width, height } = await sharp((await load(url)).content).metadata();
    expect({ exif, width, height }).toEqual({ exif: undefined, width: 900, height: 1200 });
  });

  it.each<[what: string, path: string, body: string, bearer: string, status: number]>([
    ['a guest uploads', ownPath, image, '', 403],
    ["a user uploads to another user's folder", 'profile/other/images/1.png', image, token, 403],
    ['no upload rule matches the path', `elsewhere/${user.uid}/1.png`, image, token, 403],
    ['the path escapes its folder', `profile/${user.uid}/images/..%2f..%2f..%2fx.png`, image, token, 400],
    ['an SVG with a script claims to be a PNG', ownPath, script, token, 400],
    ['the image is truncated', ownPath, image.slice(0, 300), token, 400],
    ['the body is not a data URL', ownPath, 'hello', token, 400],
    ['the image is empty', ownPath, dataUrl(Buffer.alloc(0)), token, 400],
    ['the body is too large', ownPath, 'x'.repeat(17 * 1024 * 1024), token, 413],
  ])('rejects the upload when %s', async (_, path, body, bearer, status) => {
    expect((await upload(path, body, bearer)).status).toBe(status);
  });

  it.each([
    ['profile/x/whole.jpg', 404],
    ['..%2fdatabase%2fPG_VERSION', 400],
  ])('does not serve %s', async (path, status) => {
    expect((await fetch(`${server.baseUrl}/files/${path}`)).status).toBe(status);
  });

  it.each(['', 'profile/', 'profile/../..'])('refuses to remove "%s"', async path => {
    await expect(server.backend.files.remove(path)).rejects.toMatchObject({ code: 'invalid' });
  });
});

it('reports an unreachable object store, and records no file that was not stored', async () => {
  const { backend, baseUrl } = failingServer;
  const rules = [
    uploadRule('offers/{id}/{name}', {
      allow: () => true,
      onUploaded: ({ url }, [id], tx) => tx.set(`offers/${id}`, { url } as object),
    }),
  ];
  const upload = (id: string) =>
    handleUpload({ path: `offers/${id}/1.png`, caller: guest, dataUrl: async () => image }, rules, backend);
  const { url } = await upload('before');
  failingS3.stop();

  await expect(upload('after')).rejects.toMatchObject({
    code: 'unavailable',
    message: 'The file storage is not available',
  });
  expect(await backend.store.list('offers')).toEqual([{ id: 'before', url }]);
  // Neither "not found" nor cacheable, because the file still exists.
  const response = await fetch(baseUrl + url);
  expect([response.status, response.headers.get('cache-control')]).toEqual([503, 'no-store']);
});

it('removes the other variants of an image when one cannot be stored', async () => {
  const objects = new Map<string, Buffer>();
  const files = new FileStorage({
    put: async (key, content) => {
      if (key.endsWith('mob.png')) throw new Error('The disk is full');
      await nextTurn();
      objects.set(key, content);
    },
    get: async key => objects.get(key),
    remove: async folder => {
      for (const key of objects.keys()) if (key.startsWith(`${folder}/`)) objects.delete(key);
    },
  });
  const variants = ['whole.png', 'mob.png', 'thumb.png'].map(name => ({ name, content: Buffer.alloc(1) }));
  await expect(files.save('offers/o1', variants)).rejects.toMatchObject({ code: 'unavailable' });
  expect([...objects.keys()]).toEqual([]);
});
