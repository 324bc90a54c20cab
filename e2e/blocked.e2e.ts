import { expect } from 'vitest';
import { FlakyProxy } from '#testing/flaky-proxy';
import { demoUsers } from '#backend/demo/users';
import { administrator } from './support/administrator.ts';
import { enterCode, giveNumber, goTo, openMenu, openSignIn, signIn, tap } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

journey('a block ends the session that is open, and no other', async ({ phone, anotherPhone, shop }) => {
  const { shopper, shopperWithLongName } = demoUsers;
  const phoneNo = shopper.phoneNo.slice(3);
  const another = await anotherPhone();
  await signIn(phone, shop, phoneNo);
  await signIn(another, shop, shopperWithLongName.phoneNo.slice(3));
  await goTo(phone, 'My Addresses');
  await phone.getByText('2 saved addresses').waitFor();

  await (await administrator(shop)).write(`block/${shopper.uid}`, { deleteData: false });
  const reason = phone.getByText('Your account has been blocked');
  await reason.waitFor();
  await tap(phone, 'OK');
  await reason.waitFor({ state: 'detached' });

  await giveNumber(phone, phoneNo);
  await enterCode(phone, shop, phoneNo);
  await reason.waitFor();

  await openMenu(another);
  await another.getByText(`Welcome, ${shopperWithLongName.name}`).waitFor();
});

journey(
  'a block finds a phone that had no network, and nothing stays on it',
  async ({ anotherPhone, shop }) => {
    const { uid, name, phoneNo } = demoUsers.shopperWithLongName;
    const network = await FlakyProxy.to(shop.address);
    const phone = await anotherPhone({ address: network.address });
    await signIn(phone, shop, phoneNo.slice(3));
    await goTo(phone, 'My Addresses');
    await tap(phone, 'Edit');
    await phone.getByText('Kerala').click();
    await phone.getByText('Goa').waitFor();

    network.disconnect();
    await (await administrator(shop)).write(`block/${uid}`, { deleteData: false });
    network.restore();
    await phone.getByText('Your account has been blocked').waitFor();
    await tap(phone, 'OK');
    await phone.locator('ion-alert').waitFor({ state: 'detached' });
    await phone.goBack();
    await openSignIn(phone);
    expect(await phone.content()).not.toContain(name);
    network.close();
  },
);
