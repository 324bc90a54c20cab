import { statfs } from 'node:fs/promises';
import sharp from 'sharp';
import { expect, it, onTestFinished, vi } from 'vitest';
import { uploadRules } from '#backend/registry/uploads';
import { callers } from '#backend/testing/as-caller';
import { startTestServer } from '#backend/testing/start-test-server';
import { processImage, readImage } from './process-image.ts';
import { handleUpload } from './upload.ts';

vi.mock(import('node:fs/promises'), async importOriginal => {
  const original = await importOriginal();
  return { ...original, statfs: vi.fn(original.statfs) as typeof original.statfs };
});

const { backend } = await startTestServer();
const photo = sharp({ create: { width: 40, height: 30, channels: 3, background: 'teal' } });

it("shares a user's daily upload budget between all paths, and reads no body beyond it", async () => {
  const upload = (caller: typeof callers.shopper, path: string, dataUrl: () => Promise<string>) =>
    handleUpload({ path, caller, dataUrl }, uploadRules, backend);
  const tenMegabytes = async () => 'data:text/plain;base64,'.padEnd(10 * 1024 * 1024, 'A');
  for (let count = 0; count < 10; count++) await upload(callers.shopper, 'forms/asha/1', tenMegabytes);

  const readBody = vi.fn(tenMegabytes);
  for (const path of ['forms/asha/1', 'orders/unused/uploadedDoc/1'])
    await expect(upload(callers.shopper, path, readBody)).rejects.toMatchObject({ code: 'too-many' });
  expect(readBody).not.toHaveBeenCalled();
  await upload(callers.otherShopper, 'forms/ravi/1', tenMegabytes);
});

it('decodes no image with more pixels than a phone takes, and only one image at a time', async () => {
  const createImage = (side: number) =>
    sharp({ create: { width: side, height: side, channels: 3, background: 'teal' } })
      .webp()
      .toBuffer();
  const [huge, small] = [await createImage(7000), await createImage(1000)];
  let [decoded, running, maxRunning] = [0, 0, 0];
  const toBuffer = sharp.prototype.toBuffer as () => Promise<Buffer>;
  const decode = vi.spyOn(sharp.prototype as { toBuffer(): Promise<Buffer> }, 'toBuffer');
  decode.mockImplementation(async function (this: unknown) {
    decoded++;
    maxRunning = Math.max(maxRunning, ++running);
    return toBuffer.call(this).finally(() => running--);
  });
  onTestFinished(() => decode.mockRestore());

  const upload = (uid: string, image: Buffer) => {
    const dataUrl = async () => `data:image/webp;base64,${image.toString('base64')}`;
    const caller = { ...callers.shopper, uid };
    return handleUpload({ path: `profile/${uid}/images/1.png`, caller, dataUrl }, uploadRules, backend);
  };
  await expect(upload('u0', huge)).rejects.toMatchObject({ code: 'too-large' });
  expect(decoded).toBe(0);
  await Promise.all(['u1', 'u1', 'u2', 'u3'].map(uid => upload(uid, small)));
  expect(maxRunning).toBe(1);
});

it('processes the photo of one user before the large pictures that others keep sending', async () => {
  const createDataUrl = async (width: number) => {
    const image = sharp({ create: { width, height: 1000, channels: 3, background: 'teal' } });
    return `data:image/webp;base64,${(await image.webp().toBuffer()).toString('base64')}`;
  };
  const [large, photo] = [await createDataUrl(5000), await createDataUrl(1000)];
  let finished = 0;
  const upload = async (uid: string, image: string) => {
    const path = `profile/${uid}/images/1.png`;
    const caller = { ...callers.shopper, uid };
    await handleUpload(
      { path, caller, size: image.length, dataUrl: async () => image },
      uploadRules,
      backend,
    );
    finished++;
  };
  const attacks = Array.from({ length: 20 }, (_, index) => upload(`attacker${index % 5}`, large));
  await vi.waitFor(() => expect(finished).toBeGreaterThan(0), { interval: 2 });
  await upload('customer', photo);
  expect(finished).toBeLessThan(attacks.length);
  await Promise.all(attacks);
});

const xmp = '<x:xmpmeta xmlns:x="adobe:ns:meta/">Home of Asha</x:xmpmeta>';
const jpeg = await photo.clone().jpeg().toBuffer();

it.each([
  ['XMP in a JPEG', await photo.clone().withXmp(xmp).jpeg().toBuffer()],
  ['XMP in a WebP', await photo.clone().withXmp(xmp).webp().toBuffer()],
  [
    'a JPEG comment',
    Buffer.concat([
      jpeg.subarray(0, 2),
      Buffer.from('\xff\xfe\0\x0eHome of Asha', 'latin1'),
      jpeg.subarray(2),
    ]),
  ],
])('removes %s', async (_, image) => {
  expect(image.includes('Home of Asha')).toBe(true);
  for (const { content } of Object.values(await processImage(await readImage(image))))
    expect(content.includes('Home of Asha')).toBe(false);
});

it('rejects an SVG without parsing it', async () => {
  const parse = vi.spyOn(sharp.prototype as { metadata(): unknown }, 'metadata');
  const svg = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>');
  await expect(readImage(svg)).rejects.toMatchObject({ code: 'invalid' });
  expect(parse).not.toHaveBeenCalled();
});

it('rejects uploads that would leave the database too little disk space', async () => {
  const upload = () =>
    handleUpload(
      {
        path: `forms/${callers.agent.uid}/1`,
        caller: callers.agent,
        size: 1000,
        dataUrl: async () => 'data:text/plain;base64,QQ==',
      },
      uploadRules,
      backend,
    );
  const setFreeBytes = (bavail: number) =>
    vi.mocked(statfs).mockResolvedValueOnce({ bavail, blocks: 10_000_000, bsize: 1 } as never);
  setFreeBytes(250_999);
  await expect(upload()).rejects.toMatchObject({ code: 'unavailable' });
  setFreeBytes(251_000);
  await upload();
});
