import { expect } from 'vitest';
import { Network } from '#testing/network';
import { goTo, openMenu, signIn } from './hands.ts';
import { journey } from './journey.ts';

journey('a guest opens the shop and finds its home tab', async ({ phone }) => {
  await phone.getByText('No content is available').waitFor();
  expect(new URL(phone.url()).pathname).toBe('/tabs/tabs/shop-categories');
});

journey(
  'what a shopper saves while the connection is lost arrives when it is back',
  async ({ shop, anotherPhone }) => {
    const network = await Network.to(shop.address);
    const phone = await anotherPhone(network.address);
    await signIn(phone, shop, '1000000005');
    await openMenu(phone);
    await phone.getByText('Profile').click();
    const name = phone.getByLabel('Name');
    await name.fill('Asha M.');

    network.cut();
    await phone.getByRole('button', { name: 'Update' }).click();
    await phone.waitForTimeout(2000);
    network.mend();
    await phone.getByText('successfully').waitFor();

    await phone.reload();
    await openMenu(phone);
    await phone.getByText('Asha M.').waitFor();
    network.close();
  },
);
