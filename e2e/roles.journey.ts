import { expect } from 'vitest';
import type { StoredDocument } from '#domain/cloud/protocol';
import { demoPeople } from '../backend/demo/people.ts';
import { journey } from './journey.ts';
import { administrator, enterCode, field, openMenu, openSignIn, signIn, signOut, tap } from './people.ts';

journey('one phone shows each person their own place', async ({ phone, shop }) => {
  const { shopper, administrator, manager, deliveryAgent, vendor } = demoPeople;
  const menu = phone.locator('app-sidemenu');
  for (const [{ phoneNo, name }, role] of [
    [shopper, ''],
    [administrator, '(admin)'],
    [manager, '(manager)'],
    [deliveryAgent, '(delivery agent)'],
    [vendor, '(vendor)'],
  ] as const) {
    await signIn(phone, shop, phoneNo);
    await openMenu(phone);
    await menu.getByText(`Welcome, ${name}`).waitFor();
    if (role) await menu.getByText(role).waitFor();
    expect(await menu.getByText('My addresses').count()).toBe(role ? 0 : 1);
    await signOut(phone);
  }
  await openMenu(phone);
  await menu.getByText('Login / signup').waitFor();
});

journey('somebody who begins to work for the shop accepts its terms first', async ({ phone, shop }) => {
  const phoneNo = '+919876543211';
  await openSignIn(phone);
  await tap(phone, 'Skip');
  await field(phone, 'Phone number').fill(phoneNo);
  await tap(phone, 'Submit');
  await tap(phone, 'Sign in with OTP');
  await enterCode(phone, shop, phoneNo);
  await field(phone, 'Full name').fill('Kabir Shah');
  await tap(phone, 'Save');
  await phone.locator('app-home').waitFor({ state: 'detached' });

  const boss = await administrator(shop);
  const [kabir] = await boss.ask<StoredDocument[]>({
    do: 'list',
    collection: 'users',
    query: { where: [['phoneNo', '==', phoneNo]] },
  });
  await boss.write(`users/${kabir!.id}`, { role: 'admin' });
  boss.socket.close();

  await phone.reload();
  await phone.getByText('6. Privacy & Data Protection').waitFor();
  await tap(phone, 'I accept');
  await phone.waitForURL('**/shop-categories');
  await openMenu(phone);
  await phone.getByText('(admin)').waitFor();

  await phone.reload();
  await openMenu(phone);
  await phone.getByText('(admin)').waitFor();
  expect(await phone.getByText('I accept').count()).toBe(0);
});
