import { expect } from 'vitest';
import { tap } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

journey('the front page is there at the next start before the app is, and hears a tap', async ({ phone }) => {
  await phone.getByText('Best sellers').first().waitFor();
  await expect.poll(() => phone.evaluate(`'firstLook' in localStorage`), { timeout: 10_000 }).toBe(true);

  let letAppCome = () => {};
  const mayCome = new Promise<void>(resolve => (letAppCome = resolve));
  await phone.route(/\/main-.*\.js/, async route => {
    await mayCome;
    await route.continue();
  });
  await phone.goto('/', { waitUntil: 'commit' });
  const photo = phone.locator('#splash .photo');
  await photo.getByText('Best sellers').waitFor();
  const menu = await photo.locator('svg, img').first().boundingBox();
  await phone.touchscreen.tap(menu!.x + 5, menu!.y + 5);
  letAppCome();
  await phone.locator('ion-menu.show-menu').waitFor();
  await tap(phone, 'login / signup');
});
