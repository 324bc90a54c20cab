import sharp from 'sharp';
import { expect, it } from 'vitest';
import { guest, type Caller } from '#backend/engine/access/caller';
import { startTestServer } from '#backend/testing/start-test-server';
import { uploadRule } from './upload-rule.ts';
import { handleUpload } from './upload.ts';

const shop = await startTestServer();
const { phone, person } = await shop.signIn('+919000000001');
const token = await phone.ask<string>({ do: 'identityToken' });
const own = `profile/${person.uid}/images/1.png`;

const photo = sharp({ create: { width: 1200, height: 900, channels: 3, background: 'teal' } });
const dataUrl = (content: Buffer, type = 'image/png') => `data:${type};base64,${content.toString('base64')}`;

const upload = (path: string, body: string, bearer = token) =>
  fetch(`${shop.address}/files/${path}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${bearer}` },
    body,
  });

const load = async (url: string) => {
  const answer = await fetch(new URL(url, shop.address));
  return { answer, content: Buffer.from(await answer.arrayBuffer()) };
};

it('serves a picture as what it is, under an address that stays', async () => {
  const jpeg = await photo.clone().jpeg().toBuffer();
  const [first, second] = await Promise.all([upload(own, dataUrl(jpeg)), upload(own, dataUrl(jpeg))]);
  const { url } = (await first.json()) as { url: string };
  expect(((await second.json()) as { url: string }).url).not.toBe(url);

  const { answer, content } = await load(url);
  expect(content.equals(jpeg)).toBe(true);
  expect(Object.fromEntries(answer.headers)).toMatchObject({
    'content-type': 'image/jpeg',
    'cache-control': expect.stringContaining('immutable'),
    'access-control-allow-origin': '*',
    'x-content-type-options': 'nosniff',
  });
});

it('keeps smaller copies, and lets records follow before it answers', async () => {
  const places = [
    uploadRule('offers/{id}/images/{name}', {
      allow: ({ role }) => role === 'admin',
      onUploaded: ({ mob, thumb }, [id], tx) => tx.merge(`offers/${id}`, { image: { mob, thumb } }),
    }),
  ];
  const admin: Caller = { ...guest, uid: 'boss', role: 'admin' };
  const sent = async () => dataUrl(await photo.clone().png().toBuffer());
  const path = 'offers/o1/images/1.png';
  await handleUpload({ path, caller: admin, dataUrl: sent }, places, shop.backend);
  await expect(
    handleUpload({ path, caller: guest, dataUrl: sent }, places, shop.backend),
  ).rejects.toMatchObject({ code: 'denied' });

  const offer = await shop.backend.store.read<{ image: Record<string, string> }>('offers/o1');
  const widths = await Promise.all(
    ['mob', 'thumb'].map(
      async copy => (await sharp((await load(offer!.image[copy]!)).content).metadata()).width,
    ),
  );
  expect(widths).toEqual([800, 300]);
});

it('keeps a document that belongs to a form, and never shows it as a page', async () => {
  const page = dataUrl(Buffer.from('<script>alert(1)</script>'), 'text/html');
  const { url } = (await (await upload(`forms/${person.uid}/1`, page)).json()) as { url: string };
  expect((await load(url)).answer.headers.get('content-type')).toBe('application/octet-stream');
  expect((await upload('forms/somebody-else/1', page)).status).toBe(403);
});

it('does not pass on where a photo was taken, and turns it upright', async () => {
  const gps = { IFD3: { GPSLatitudeRef: 'N', GPSLatitude: '9/1 58/1 0/1' } };
  const taken = await photo.clone().withExif(gps).withMetadata({ orientation: 6 }).jpeg().toBuffer();
  const { url } = (await (await upload(own, dataUrl(taken))).json()) as { url: string };
  const { exif, width, height } = await sharp((await load(url)).content).metadata();
  expect({ exif, width, height }).toEqual({ exif: undefined, width: 900, height: 1200 });
});

const picture = dataUrl(await photo.clone().webp().toBuffer());
const script = dataUrl(
  Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"><script>alert(1)</script></svg>'),
);

it.each<[what: string, path: string, body: string, bearer: string, status: number]>([
  ['a guest uploads', own, picture, '', 403],
  ['somebody uploads for another', 'profile/other/images/1.png', picture, token, 403],
  ['a place that nobody knows', `elsewhere/${person.uid}/1.png`, picture, token, 403],
  [
    'a path leads out of its folder',
    `profile/${person.uid}/images/..%2f..%2f..%2fx.png`,
    picture,
    token,
    400,
  ],
  ['a drawing with a script calls itself a picture', own, script, token, 400],
  ['a picture is cut off', own, picture.slice(0, 300), token, 400],
  ['no data URL', own, 'hello', token, 400],
  ['an empty picture', own, dataUrl(Buffer.alloc(0)), token, 400],
  ['far too much', own, 'x'.repeat(17 * 1024 * 1024), token, 413],
])('refuses when %s', async (_, path, body, bearer, status) => {
  expect((await upload(path, body, bearer)).status).toBe(status);
});

it.each([
  ['profile/x/whole.jpg', 404],
  ['..%2fdatabase%2fPG_VERSION', 400],
])('loads nothing from %s', async (path, status) => {
  expect((await fetch(`${shop.address}/files/${path}`)).status).toBe(status);
});
