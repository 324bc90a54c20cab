import { expect } from 'vitest';
import { FlakyProxy } from '#testing/flaky-proxy';
import { demoUsers } from '#backend/demo/users';
import { connectAsAdmin } from './support/admin-client.ts';
import { enterCode, startSignIn, goTo, openMenu, openSignIn, signIn, tap } from './support/actions.ts';
import { test } from './support/fixtures.ts';

test('blocking a user ends their open session and no other', async ({ page, newPage, backend }) => {
  const { shopper, shopperWithLongName } = demoUsers;
  const phoneNo = shopper.phoneNo.slice(3);
  const otherPage = await newPage();
  await signIn(page, backend, phoneNo);
  await signIn(otherPage, backend, shopperWithLongName.phoneNo.slice(3));
  await goTo(page, 'My Addresses');
  await page.getByText('2 saved addresses').waitFor();

  await (await connectAsAdmin(backend)).write(`block/${shopper.uid}`, { deleteData: false });
  const reason = page.getByText('Your account has been blocked');
  await reason.waitFor();
  await tap(page, 'OK');
  await reason.waitFor({ state: 'detached' });

  await startSignIn(page, phoneNo);
  await enterCode(page, backend, phoneNo);
  await reason.waitFor();

  await openMenu(otherPage);
  await otherPage.getByText(`Welcome, ${shopperWithLongName.name}`).waitFor();
});

test('signs out a user who was blocked while offline and clears their data from the device', async ({
  newPage,
  backend,
}) => {
  const { uid, name, phoneNo } = demoUsers.shopperWithLongName;
  const network = await FlakyProxy.to(backend.url);
  const page = await newPage({ baseURL: network.url });
  await signIn(page, backend, phoneNo.slice(3));
  await goTo(page, 'My Addresses');
  await tap(page, 'Edit');
  await page.getByText('Kerala').click();
  await page.getByText('Goa').waitFor();

  network.disconnect();
  await (await connectAsAdmin(backend)).write(`block/${uid}`, { deleteData: false });
  network.restore();
  await page.getByText('Your account has been blocked').waitFor();
  await tap(page, 'OK');
  await page.locator('ion-alert').waitFor({ state: 'detached' });
  await page.goBack();
  await openSignIn(page);
  expect(await page.content()).not.toContain(name);
  network.close();
});
