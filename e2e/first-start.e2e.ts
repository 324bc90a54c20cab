import { expect } from 'vitest';
import { FlakyProxy } from '#testing/flaky-proxy';
import { goTo, openMenu, signIn } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

journey('a guest chooses a language and finds the shop in it', async ({ anotherPhone }) => {
  const phone = await anotherPhone({ language: null });
  await phone.getByRole('radio', { name: 'Arabic' }).click();
  await phone.getByRole('button', { name: 'Save' }).click();
  await phone.locator('app-shop-categories').waitFor();
  await phone.locator('html[dir=rtl]').waitFor();
  expect(new URL(phone.url()).pathname).toBe('/tabs/tabs/shop-categories');
});

journey('what a shopper saves over a lost connection arrives', async ({ shop, anotherPhone }) => {
  const network = await FlakyProxy.to(shop.address);
  const phone = await anotherPhone({ address: network.address });
  await signIn(phone, shop, '1000000005');
  await goTo(phone, 'Profile');
  await phone.getByLabel('Name').fill('Asha M.');

  network.disconnect();
  await phone.getByRole('button', { name: 'Update' }).click();
  await phone.waitForTimeout(2000);
  network.restore();
  await phone.getByText('successfully').waitFor();

  await phone.reload();
  await openMenu(phone);
  await phone.getByText('Welcome, Asha M.').waitFor();
  network.close();
});
