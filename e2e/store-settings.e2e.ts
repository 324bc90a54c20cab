import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { productWith } from '#testing/product';
import { buildAddresses, demoUsers } from '#backend/demo/users';
import { goTo, navigate, openMenu, signUp, tap } from './support/actions.ts';
import { emptyShopTest as test } from './support/fixtures.ts';
import {
  chooseAction,
  chooseOption,
  confirm,
  fill,
  goBack,
  openSettings,
  openTab,
  pickPhoto,
  register,
  rows,
} from './support/staff-actions.ts';

const toggle = (page: Page, name: string) => page.getByRole('switch', { name }).first().click();

async function save(page: Page, result: string): Promise<void> {
  await tap(page, 'Save');
  await page.getByText(result).first().waitFor();
}

async function enterStoreDetails(page: Page): Promise<void> {
  await openSettings(page, 'Shop');
  await page.getByLabel('store name').waitFor();
  await save(page, 'Please fill all the details');
  await fill(page, {
    'store name': 'Corner Shop',
    'phone number': '9876500000',
    'store address': '4, Canal Road',
    Latitude: '-9.5',
    'welcome message': 'Hello!',
    'message for comment': 'Any wishes?',
    'Offers Message': 'Free tea on Sundays',
    'Platform Name': 'Our forum',
    'Platform Link': 'forum.example',
  });
  await tap(page, 'Select State');
  await page.locator('ion-modal').getByText('Kerala').click();
  await page.locator('ion-modal').waitFor({ state: 'detached' });
  await pickPhoto(page, 'Upload');
  await page.locator('app-image-field img').waitFor();
  await save(page, 'Data saved successfully');
  await goBack(page);
}

/** Returns the weekday on which one of the two slots is closed, such as "Tue". */
async function setUpDelivery(page: Page): Promise<string> {
  await openSettings(page, 'Delivery');
  await toggle(page, 'store pickup');
  await toggle(page, 'delivery schedule');
  for (const day of ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'])
    await page.getByRole('checkbox', { name: day }).check();
  for (const [index, [start, end]] of [
    ['09:00', '12:00'],
    ['16:00', '19:00'],
  ].entries()) {
    await tap(page, 'Add');
    await page.getByLabel('Start time').nth(index).fill(start!);
    await page.getByLabel('End time').nth(index).fill(end!);
  }
  await openTab(page, 'Pincodes');
  await toggle(page, 'allow all pincodes');
  await tap(page, 'Add Pincode');
  await save(page, 'Please fill all the data of delivery pincodes');
  await fill(page, { Pincodes: '682001', Cost: '35' });
  await save(page, 'Delivery data saved successfully');

  // Open only the morning slot of the second day. The first may be gone if the test runs over midnight.
  await openTab(page, 'Details');
  const date = page.getByLabel('Select Date');
  await date.selectOption({ index: 2 });
  const weekday = (await date.locator('option:checked').innerText()).trim().slice(0, 3);
  const morning = page.getByRole('group', { name: '09:00 AM - 12:00 PM' });
  await morning.getByLabel('Order Limit').fill('5');
  await morning.getByRole('switch').click();
  await tap(page, 'Update');
  await page.getByText('Slot data saved successfully').waitFor();
  await goBack(page);
  return weekday;
}

async function addRegion(page: Page): Promise<void> {
  await openSettings(page, 'Regions');
  await navigate(page, () => tap(page, 'Add new'));
  await fill(page, { 'Region name': 'Old Town', 'Region pincodes': '682001' });
  await page.keyboard.press('Enter');
  await navigate(page, () => tap(page, 'Save'));
  await rows(page).getByText('682001').waitFor();
  await toggle(page, 'Active');
  await page.getByText('The status has been changed').waitFor();
  await goBack(page);
}

async function chooseLanguages(page: Page): Promise<void> {
  await goTo(page, 'Languages');
  await navigate(page, () => tap(page, 'Add'));
  for (const name of ['Hindi', 'German']) await page.getByRole('checkbox', { name }).check();
  await navigate(page, () => tap(page, 'Save'));
  await chooseAction(page, 'German', 'Delete');
  await page.getByText('Deutsch has been deleted.').waitFor();
  await page.locator('ion-loading').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Reorder: Hindi' }).press('ArrowUp');
  await chooseAction(page, 'Hindi', 'Make default');
  await page.getByText('हिन्दी is now the default language.').waitFor();
}

async function writePolicies(page: Page): Promise<void> {
  await goTo(page, 'Terms & Policies');
  await fill(page, { 'Terms and conditions': 'Pay on delivery' });
  await page.keyboard.press('ControlOrMeta+a');
  await tap(page, 'Add link');
  await page.getByPlaceholder('https://').fill('terms.example');
  await confirm(page, 'Add');
  await page.getByRole('link', { name: 'Pay on delivery' }).waitFor();
  await save(page, 'Please enter some Privacy');
  await fill(page, { 'Privacy policy': 'We keep your address' });
  await save(page, 'Data Saved Successfully');
}

test('an owner sets up an empty shop, and a customer sees each setting', async ({ backend, newPage }) => {
  const owner = await newPage();
  await register(owner, backend, '9876500001', { role: 'admin', readTerms: true });
  await owner.locator('ion-tab-button', { hasText: 'Users' }).waitFor(); // customers have no such tab
  await goTo(owner, 'Settings');
  await enterStoreDetails(owner);
  const weekday = await setUpDelivery(owner);
  await addRegion(owner);
  await goBack(owner);
  await chooseLanguages(owner);
  await writePolicies(owner);
  expect(await backend.list('settings')).toMatchObject({
    store: {
      storePhone: '+919876500000',
      allowComment: true,
      storeAddress: { stateCode: '32', lat: -9.5 },
    },
    invoice: { signature: expect.stringMatching(/^data:image\/jpeg/) },
  });

  const customer = await newPage({ language: null });
  await expect
    .poll(() => customer.getByRole('radio').locator('strong').allInnerTexts())
    .toEqual(['हिन्दी', 'English']);
  await customer.getByRole('radio', { name: 'Hindi', checked: true }).waitFor();
  await customer.getByRole('radio', { name: 'English' }).click();
  await navigate(customer, () => tap(customer, 'Save'));
  await signUp(customer, backend, '9876500002', 'Asha Menon');
  await chooseOption(customer, 'Old Town');
  await customer.locator('app-region-modal input[type=tel]').fill('682001');
  await tap(customer, 'Apply');
  await customer.getByText('Old Town, 682001').waitFor();

  await goTo(customer, 'Terms & Policies');
  await expect
    .poll(() => customer.locator('app-select-policy ion-item').allInnerTexts())
    .toEqual(['Terms and conditions', 'Privacy policy']);
  await customer.getByText('Terms and conditions').click();
  await customer.locator('app-policy-modal a[href="https://terms.example"]').waitFor();
  await tap(customer, 'Close');
  await customer.locator('ion-modal').waitFor({ state: 'detached' });
  await openMenu(customer);
  await customer.locator('ion-menu').locator('a[href="tel:+919876500000"]').waitFor();
  await customer.locator('ion-menu [href="https://forum.example"]').first().waitFor();

  const users = Object.entries(await backend.list<{ role: string }>('users'));
  const [uid, user] = users.find(([, { role }]) => role === 'user')!;
  const address = { ...buildAddresses(demoUsers.shopper, new Date())[0]!, pincode: '682001' };
  await backend.put(`users/${uid}`, { ...user, defaultAddress: address });
  await backend.put(`users/${uid}/addresses/${address.id}`, address);
  const regionId = Object.keys(await backend.list('features/multiRegion/regions'));
  await backend.put('categories/drinks', { name: 'Drinks', status: true, regionId });
  await backend.put('products/tea', {
    ...productWith({ categories: ['drinks'] }),
    categoryRegions: regionId,
  });
  await customer.goto('/search-items');
  await customer.locator('app-search-items').getByPlaceholder('Search...').fill('tea');
  await navigate(customer, () =>
    customer.locator('app-search-items').getByText('Tea', { exact: true }).first().click(),
  );
  await tap(customer, 'Buy now');
  const summary = customer.locator('app-order-summary');
  await summary.getByText('Free tea on Sundays').waitFor();
  await summary.locator('ion-footer').getByText('₹135.00').waitFor();
  await summary.locator('.days ion-segment-button', { hasText: weekday }).first().click();
  await expect
    .poll(() => summary.locator('app-delivery-slot .segment-button-disabled').allInnerTexts())
    .toEqual(['04:00 PM - 07:00 PM']);
  await openTab(customer, 'Pickup');
  await summary.getByText('4, Canal Road').waitFor();
});
