import { BackendProcess } from '#testing/backend-process';
import type { PromoPopup } from '#domain/promo/promo-popup';
import { TestApp } from '../testing/test-app.ts';

let backend: BackendProcess;
beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());

const onePixel =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

it('keeps the stored image until a new one replaces it', async () => {
  const app = TestApp.start(backend);
  await app.signIn('+911000000001');
  const read = async () =>
    (await app.request('promo-popup:publishPopupData', 'promo-popup:getPopupData'))[0]!;
  const save = (popup: PromoPopup) =>
    app.request('promo-popup:savePopupSuccess', 'promo-popup:savePopup', popup);

  const before = await read();
  await save({ ...before, active: false });
  expect(await read()).toMatchObject({ active: false, banner: before.banner, link: before.link });

  await save({ ...before, banner: { url: onePixel } });
  const { banner } = await read();
  expect(Object.values(banner!)).toEqual([
    expect.stringContaining('/files/'),
    expect.stringContaining('/files/'),
  ]);
});
