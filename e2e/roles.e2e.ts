import { expect } from 'vitest';
import type { StoredDocument } from '#domain/cloud/protocol';
import { demoUsers } from '#backend/demo/users';
import { connectAsAdmin } from './support/admin-client.ts';
import {
  completeSignUp,
  goTo,
  openMenu,
  signIn,
  signOut,
  signUp,
  submitPhoneNumber,
  tap,
} from './support/actions.ts';
import { test } from './support/fixtures.ts';

test('shows each role its own menu on a shared device', async ({ page, backend }) => {
  const menu = page.locator('app-sidemenu');
  for (const [user, role] of [
    ['shopper', ''],
    ['administrator', '(admin)'],
    ['manager', '(manager)'],
    ['deliveryAgent', '(delivery agent)'],
    ['vendor', '(vendor)'],
  ] as const) {
    const { phoneNo, name } = demoUsers[user];
    await signIn(page, backend, phoneNo.slice(3));
    await openMenu(page);
    await menu.getByText(`Welcome, ${name}`).waitFor();
    if (role) await menu.getByText(role).waitFor();
    expect(await menu.getByText('My Addresses').count()).toBe(role ? 0 : 1);
    await signOut(page);
  }
  await openMenu(page);
  await menu.getByText('Login / signup').waitFor();
});

test('closes the menu when an entry is tapped during the opening animation', async ({ page }) => {
  await page.getByText('Best sellers').first().waitFor();
  // Click from inside the page: a Playwright tap is not reliably fast enough.
  await page.evaluate(`addEventListener('ionWillOpen', ({ target }) =>
    setTimeout(() => target.querySelector('header ion-button').click()), { once: true })`);
  await tap(page, 'menu');
  await page.locator('app-home').waitFor();
  await expect.poll(() => page.locator('ion-menu.show-menu').count()).toBe(0);
});

test('a changed role reaches the open app, and a new staff member accepts the terms once', async ({
  page,
  backend,
}) => {
  const phoneNo = '9876543211';
  await signUp(page, backend, phoneNo, 'Kabir Shah');
  const admin = await connectAsAdmin(backend);
  const query = { where: [['phoneNo', '==', `+91${phoneNo}`]] } as const;
  const [kabir] = await admin.request<StoredDocument[]>({ do: 'list', collection: 'users', query });
  await admin.write(`users/${kabir!.id}`, { role: 'admin' });

  await page.getByText('6. Privacy & Data Protection').waitFor();
  await tap(page, 'I Accept');
  await openMenu(page);
  await page.getByText('(admin)').waitFor();

  await page.reload();
  await openMenu(page);
  await page.getByText('(admin)').waitFor();
  expect(new URL(page.url()).pathname).toBe('/tabs/tabs/shop-categories');

  await page.goto('/tabs/tabs/admin-allusers');
  await page.getByText(demoUsers.shopper.name).waitFor();
  await admin.write(`users/${kabir!.id}`, { role: 'user' });
  await page.getByRole('tab', { name: 'Offers' }).waitFor();
  expect(await page.getByRole('tab', { name: 'Users' }).count()).toBe(0);
  expect(new URL(page.url()).pathname).toBe('/tabs/tabs/shop-categories');
});

test('changed rights of a manager and a vendor reach the open app, which explains a lockout', async ({
  backend,
  newPage,
}) => {
  const managersPath = `features/managers/managersList/${demoUsers.manager.uid}`;
  const manager = await newPage({ device: 'laptop' });
  const menuEntry = (name: string) => manager.locator('ion-menu').getByText(name, { exact: true });
  await signIn(manager, backend, demoUsers.manager.phoneNo.slice(3));
  await menuEntry('Orders').click();
  await manager.locator('app-admin-orders:visible').waitFor();
  await backend.change(managersPath, { permissions: ['admin-home'] });
  await manager.locator('app-shop-categories:visible').waitFor();
  await menuEntry('Orders').waitFor({ state: 'detached' });
  await backend.change(managersPath, { permissions: ['admin-home', 'all-brands'] });
  await menuEntry('Brands').waitFor();

  const vendor = await newPage();
  const denial = vendor.getByText('You are currently not allowed to use this app');
  await signIn(vendor, backend, demoUsers.vendor.phoneNo.slice(3));
  await goTo(vendor, 'Orders');
  const vendorPath = `features/multiVendor/vendors/${demoUsers.vendor.uid}`;
  const record = (await backend.list<object>('features/multiVendor/vendors'))[demoUsers.vendor.uid]!;
  await backend.delete(vendorPath);
  await denial.waitFor();
  await tap(vendor, 'OK');
  await backend.put(vendorPath, record);
  await goTo(vendor, 'Orders');
  await backend.change(vendorPath, { active: false });
  await denial.waitFor();
  await backend.change(vendorPath, { active: true });
  await denial.waitFor({ state: 'detached' });
});

test('where customers need an approval, it reaches the open app', async ({
  backend,
  newPage,
  onTestFinished,
}) => {
  await backend.change('settings/environment', { appAccessOnApproval: true });
  onTestFinished(() => backend.change('settings/environment', { appAccessOnApproval: false }));
  const page = await newPage();
  const phoneNo = '9876543212';
  await tap(page, 'Sign in');
  await submitPhoneNumber(page.locator('app-home'), phoneNo);
  await completeSignUp(page, backend, phoneNo, 'Nila Rao');
  const denial = page.getByText('Please contact the store owner or wait for approval');
  await denial.waitFor();

  const admin = await connectAsAdmin(backend);
  const query = { where: [['phoneNo', '==', `+91${phoneNo}`]] } as const;
  const [nila] = await admin.request<StoredDocument[]>({ do: 'list', collection: 'users', query });
  await backend.change(`users/${nila!.id}`, { accessByAdmin: true });
  await denial.waitFor({ state: 'detached' });
  await openMenu(page);
  await page.getByText('Welcome, Nila Rao').waitFor();
});
