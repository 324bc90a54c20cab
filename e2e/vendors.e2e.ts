import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import type { Vendor } from '#domain/vendor/vendor';
import { demoUsers } from '#backend/demo/users';
import { goTo, navigate, signIn, tap } from './support/actions.ts';
import { demoOrdersTest as test } from './support/fixtures.ts';
import { chooseAction, confirm, fill, row } from './support/staff-actions.ts';

const VENDORS_PATH = 'features/multiVendor/vendors';

async function confirmAction(page: Page, action: string, result: string): Promise<void> {
  await tap(page, action);
  await tap(page, 'Yes');
  await page.locator('ion-alert', { hasText: result }).waitFor();
  await tap(page, 'OK');
  await page.locator('app-vendor-order-details').waitFor({ state: 'detached' });
}

test('a vendor prepares an order with a missing item, dispatches it and closes their store', async ({
  page,
  backend,
}) => {
  const [id, order] = Object.entries(await backend.list<Order>('orders')).find(
    ([, { status, products }]) => status === 'Pending' && products.some(({ name }) => name === 'Sea salt'),
  )!;
  const cards = page.locator('app-order-card');
  const card = cards.filter({ has: page.getByText(`ORD${order.orderId}`, { exact: true }) });
  const details = page.locator('app-vendor-order-details');
  await signIn(page, backend, demoUsers.vendor.phoneNo.slice(3));
  await goTo(page, 'Orders');
  await expect.poll(() => cards.count()).toBe(5);
  await cards.last().evaluate(element => element.scrollIntoView());
  await expect.poll(() => cards.count()).toBeGreaterThan(5);

  await navigate(page, () => tap(page, 'Check Products To Deliver'));
  await navigate(page, () => tap(page, `ORD${order.orderId} - 2`));
  await details.getByText('Princess Street').waitFor();
  await expect
    .poll(() => details.locator('app-order-line h3').allInnerTexts())
    .toEqual(['Turmeric, Alleppey', 'Sea salt']);
  await details.getByRole('group', { name: 'Sea salt' }).getByRole('button', { name: 'One more' }).click();
  await details.getByText('Accepted quantity: 1').waitFor();
  await confirmAction(page, 'Ready to dispatch', 'marked as ready to dispatch');
  await card.getByText('Ready to dispatch').waitFor();
  expect((await backend.list<Order>('orders'))[id]).toMatchObject({
    status: 'Pending',
    totalAmountToPaid: expect.closeTo(order.totalAmountToPaid - 28),
  });

  await navigate(page, () => card.getByRole('button', { name: 'View order' }).click());
  await page.reload();
  await confirmAction(page, 'Mark as dispatched', 'marked as dispatched');
  await card.getByText('Dispatched').waitFor();

  await goTo(page, 'Settings');
  await page.getByRole('switch', { name: 'Active' }).click();
  await tap(page, 'Save');
  await page.getByText('Your changes have been saved').waitFor();
  const stored = (await backend.list<Vendor>(VENDORS_PATH))[demoUsers.vendor.uid];
  expect(stored).toMatchObject({ active: true, activeByVendor: false });
});

test('an administrator adds, renames and deletes a vendor', async ({ page, backend }) => {
  const bakeries = async () =>
    Object.values(await backend.list<Vendor>(VENDORS_PATH)).flatMap(({ name }) =>
      name.includes('Bakery') ? name : [],
    );
  await signIn(page, backend, demoUsers.administrator.phoneNo.slice(3));
  await goTo(page, 'Settings');
  await navigate(page, () => page.getByText('All vendors').click());
  await navigate(page, () => tap(page, 'Add new'));
  await fill(page, { 'Vendor name': 'Corner Bakery' });
  await tap(page, 'Save');
  await page.getByText("Please enter the vendor's name and phone number.").first().waitFor();
  await fill(page, { 'Vendor phone number': '+919000000001' });
  await tap(page, 'Save');
  await page.getByText('The vendor has been saved').waitFor();
  await page.getByText('The vendor has been saved').waitFor({ state: 'detached' });
  await fill(page, { 'Vendor name': 'Harbour Bakery' });
  await tap(page, 'Save');
  await expect.poll(bakeries).toEqual(['Harbour Bakery']);

  await navigate(page, () => tap(page, 'Back'));
  await chooseAction(page, 'Harbour Bakery', 'Delete');
  await page.getByText('All products of this vendor will be taken off sale.').waitFor();
  await confirm(page, 'Delete');
  await row(page, 'Harbour Bakery').waitFor({ state: 'detached' });
  expect(await bakeries()).toEqual([]);
});

test("a guest goes from a custom page to sellers' pages, with and without sections", async ({ page }) => {
  const vendorPage = page.locator('app-vendor-info');
  await page.goto('/custom-page?values=["from-the-hills"]');
  await page.getByText('Idukki and Wayanad').waitFor();
  await navigate(page, () => page.getByRole('button', { name: 'Fathima Spices' }).first().click());
  await vendorPage.getByText('Since 1952').waitFor();
  await navigate(page, () => tap(page, 'Back'));
  await page.getByText('Idukki and Wayanad').waitFor();

  await page.goto('/shop;of=fish');
  await page.getByRole('button', { name: 'Marari Landing' }).first().click();
  await vendorPage.getByText('Prawns', { exact: true }).waitFor();

  await page.goto('/custom-page?values=["no-such-page"]');
  await page.getByText('No content is available').waitFor();
});
