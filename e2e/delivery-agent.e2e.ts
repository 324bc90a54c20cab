import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import type { BackendProcess } from '#testing/backend-process';
import { demoUsers } from '#backend/demo/users';
import { navigate, signIn, tap } from './support/actions.ts';
import { demoOrdersTest as test } from './support/fixtures.ts';
import { confirm, openModal, openTab } from './support/staff-actions.ts';

const readOrder = async (backend: BackendProcess, id: string) => (await backend.list<Order>('orders'))[id]!;
const card = (page: Page, { orderId }: Order, list = 'app-delivery-orders') =>
  page
    .locator(`${list} app-delivery-order:visible`)
    .filter({ has: page.getByText(`ORD${orderId}`, { exact: true }) });

async function openOrders(page: Page, backend: BackendProcess): Promise<void> {
  await signIn(page, backend, demoUsers.deliveryAgent.phoneNo.slice(3));
  await page.goto('/tabs/tabs/delivery-orders');
}

async function openTool(page: Page, name: string): Promise<void> {
  await tap(page, 'Options');
  await openModal(page, name);
}

test('an agent without navigation rejects one order, and dispatches, collects and delivers another', async ({
  backend,
  newPage,
}) => {
  const { environment } = await backend.list<object>('settings');
  await backend.put('settings/environment', { ...environment, deliveryFeature: false });
  const page = await newPage();
  await openOrders(page, backend);

  const declined = await readOrder(backend, 'demo-order-14');
  await card(page, declined).getByRole('button', { name: 'Reject' }).click();
  await confirm(page, 'Yes');
  await card(page, declined).waitFor({ state: 'detached' });
  expect((await readOrder(backend, 'demo-order-14')).deliveryStatus).toBe('rejected');

  const order = await readOrder(backend, 'demo-order-13');
  await openTab(page, 'Products');
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Croissant' })
    .getByText(`ORD${order.orderId} - 4`)
    .waitFor();
  await openTab(page, 'Pending');
  for (const [button, result] of [
    ['Dispatched', 'Order has been dispatched successfully'],
    ['Update', 'Payment status changed successfully'],
    ['Delivered', 'Order has been delivered successfully'],
  ] as const) {
    await navigate(page, () => card(page, order).getByRole('button', { name: 'View Order' }).click());
    await tap(page, button);
    await page.getByText(result).waitFor();
    await confirm(page, 'OK');
    await page.locator('app-delivery-order-details').waitFor({ state: 'detached' });
  }
  expect(await readOrder(backend, 'demo-order-13')).toMatchObject({
    status: 'Delivered',
    payment: { completed: true },
  });
  await card(page, order).waitFor({ state: 'detached' });
  await openTab(page, 'Delivered');
  await card(page, order).waitFor();
});

test('an agent finds any order by label and by number, without actions on those of others', async ({
  backend,
  page,
}) => {
  await openOrders(page, backend);
  const [unassigned, closed] = [
    await readOrder(backend, 'demo-order-15'),
    await readOrder(backend, 'demo-order-4'),
  ];

  await openTool(page, 'Custom labels');
  await page.getByRole('combobox', { name: 'Labels' }).selectOption('Fragile');
  await page.getByText('No orders with the label Fragile').waitFor();
  await page.getByRole('combobox', { name: 'Labels' }).selectOption('Morning round');
  await card(page, unassigned, 'ion-modal').waitFor();
  expect(await card(page, unassigned, 'ion-modal').getByRole('button').count()).toBe(1);
  await tap(page, 'Close');
  await page.locator('app-delivery-labels').waitFor({ state: 'detached' });

  await openTool(page, 'Order management');
  for (const number of [`${unassigned.orderId}`, `ORD${closed.orderId}`, '987654']) {
    await page.getByLabel('Enter order ID').fill(number);
    await page.getByLabel('Enter order ID').press('Enter');
  }
  await page.getByText('No order available with this order id').waitFor();
  await page.reload();
  await openTool(page, 'Order management');
  await card(page, unassigned, 'ion-modal').waitFor();
  expect(await page.locator('ion-modal app-delivery-order h2 bdi').allTextContents()).toEqual(
    [closed, unassigned].map(({ orderId }) => `ORD${orderId}`),
  );

  await card(page, closed, 'ion-modal').getByRole('button', { name: 'View Order' }).click();
  await page.locator('app-delivery-arrange-orders').waitFor({ state: 'detached' });
  const details = page.locator('app-delivery-order-details');
  await details.getByText('Mango pickle').waitFor();
  expect(await details.textContent()).not.toContain(closed.userName);
});
