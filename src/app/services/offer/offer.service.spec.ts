import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { Files } from '#app/platform/cloud/files';
import { ErrorLog } from '#app/platform/log/error-log';
import { TestApp } from '../testing/test-app.ts';

let backend: BackendProcess;
beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

const picture =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
const newImage = (imageId: string) => ({ imageId, base64Img: picture, cover: false, size: 1 });

it('keeps a replaced image until all new ones are stored, and adds no duplicate on a retry', async () => {
  const app = TestApp.start(backend);
  await app.signIn('+911000000001');
  const id = 'a-pineapple-a-day';
  const read = async () => (await app.documents.read(`offers/${id}`))!;
  const before = await read();
  const kept = before.images![1]!;
  const images = {
    images: [{ imageId: 'new1' }, kept, { imageId: 'new2' }],
    loadedImages: [...before.images!.map(({ url }) => url), 'new1', 'new2'],
    newImages: ['new1', 'new2'].map(newImage),
  };
  const request = ['offer:saveOffer', { name: 'Two a day' }, images, id] as const;

  const files = TestBed.inject(Files);
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  const realUpload = files.upload.bind(files);
  const upload = vi.spyOn(files, 'upload');
  upload.mockImplementationOnce(realUpload).mockRejectedValueOnce(new Error('Offline'));
  await app.request('requestFailed', ...request);
  expect((await read()).images!.slice(0, 2)).toEqual(before.images);

  await app.request('offer:saveOfferSuccess', ...request);
  const uploaded = { url: expect.stringContaining('/files/'), mob: expect.stringContaining('/files/') };
  expect(await read()).toMatchObject({ ...before, name: 'Two a day', images: [uploaded, kept, uploaded] });
  expect(upload).toHaveBeenCalledTimes(3);
});
