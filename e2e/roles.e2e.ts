import { expect } from 'vitest';
import type { StoredDocument } from '#domain/cloud/protocol';
import { demoUsers } from '#backend/demo/users';
import { administrator } from './support/administrator.ts';
import { openMenu, signIn, signOut, signUp, tap } from './support/actions.ts';
import { journey } from './support/fixtures.ts';

journey('one phone shows each person their own place', { timeout: 120_000 }, async ({ phone, shop }) => {
  const menu = phone.locator('app-sidemenu');
  for (const [person, role] of [
    ['shopper', ''],
    ['administrator', '(admin)'],
    ['manager', '(manager)'],
    ['deliveryAgent', '(delivery agent)'],
    ['vendor', '(vendor)'],
  ] as const) {
    const { phoneNo, name } = demoUsers[person];
    await signIn(phone, shop, phoneNo.slice(3));
    await openMenu(phone);
    await menu.getByText(`Welcome, ${name}`).waitFor();
    if (role) await menu.getByText(role).waitFor();
    expect(await menu.getByText('My Addresses').count()).toBe(role ? 0 : 1);
    await signOut(phone);
  }
  await openMenu(phone);
  await menu.getByText('Login / signup').waitFor();
});

journey('the menu closes for somebody who chooses from it while it slides in', async ({ phone }) => {
  await phone.getByText('Best sellers').first().waitFor();
  // No finger is sure to be quick enough.
  await phone.evaluate(`addEventListener('ionWillOpen', ({ target }) =>
    setTimeout(() => target.querySelector('header ion-button').click()), { once: true })`);
  await tap(phone, 'menu');
  await phone.locator('app-home').waitFor();
  await expect.poll(() => phone.locator('ion-menu.show-menu').count(), { timeout: 5000 }).toBe(0);
});

journey('somebody who begins to work for the shop accepts its terms first', async ({ phone, shop }) => {
  const phoneNo = '9876543211';
  await signUp(phone, shop, phoneNo, 'Kabir Shah');
  const boss = await administrator(shop);
  const query = { where: [['phoneNo', '==', `+91${phoneNo}`]] } as const;
  const [kabir] = await boss.ask<StoredDocument[]>({ do: 'list', collection: 'users', query });
  await boss.write(`users/${kabir!.id}`, { role: 'admin' });

  await phone.reload();
  await phone.getByText('6. Privacy & Data Protection').waitFor();
  await tap(phone, 'I Accept');
  await openMenu(phone);
  await phone.getByText('(admin)').waitFor();

  await phone.reload();
  await openMenu(phone);
  await phone.getByText('(admin)').waitFor();
  expect(new URL(phone.url()).pathname).toBe('/tabs/tabs/shop-categories');
});
