import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import type { User } from '#domain/user/user';
import type { BackendProcess } from '#testing/backend-process';
import { demoUsers } from '#backend/demo/users';
import { signIn, tap } from './support/actions.ts';
import { connectAsAdmin } from './support/admin-client.ts';
import { demoOrdersTest as test } from './support/fixtures.ts';
import { chooseOption } from './support/staff-actions.ts';

async function findOrder(backend: BackendProcess, matches: (order: Order) => boolean) {
  const [id, order] = Object.entries(await backend.list<Order>('orders')).find(([, order]) =>
    matches(order),
  )!;
  return { ...order, read: async () => (await backend.list<Order>('orders'))[id]! };
}

const card = (page: Page, { orderId }: Order) =>
  page.locator('app-order-card:visible').filter({ has: page.getByText(`ORD${orderId}`, { exact: true }) });

async function openOrder(page: Page, order: Order): Promise<void> {
  await card(page, order).getByRole('button', { name: 'View Order' }).click();
  await page.locator('app-order-details app-order-items').waitFor();
}

async function answer(page: Page, text: string, button: string): Promise<void> {
  const dialog = page.locator('ion-alert', { hasText: text });
  await dialog.getByRole('button', { name: button, exact: true }).click();
  await dialog.waitFor({ state: 'detached' });
}

/** Keeps tapping the place of a button, whatever is there after the first tap. */
async function tapRepeatedly(page: Page, name: string): Promise<void> {
  const { x, y, width, height } = (await page.getByRole('button', { name }).boundingBox())!;
  for (let taps = 0; taps < 8; taps++) {
    await page.mouse.click(x + width / 2, y + height / 2);
    await page.waitForTimeout(150);
  }
}

async function finishWith(page: Page, result: string): Promise<void> {
  await answer(page, `Order has been ${result} successfully`, 'OK');
  await page.locator('app-order-details').waitFor({ state: 'detached' });
}

test.beforeEach(async ({ backend, page }) => {
  await signIn(page, backend, demoUsers.administrator.phoneNo.slice(3));
  await page.getByRole('tab', { name: 'Orders' }).click();
});

test('the administrator changes, confirms, edits, assigns, dispatches and delivers an order', async ({
  backend,
  page,
}) => {
  const order = await findOrder(
    backend,
    ({ status, products }) => status === 'Pending' && !!products[0]!.totalPieces,
  );
  const expectStoredTotal = async () => {
    const total = (await order.read()).totalAmountToPaid.toFixed(2);
    await page.locator('app-price-details dd.total', { hasText: total }).waitFor();
  };
  await page.getByRole('searchbox').fill(`ord${order.orderId}`);
  await expect.poll(() => page.locator('app-order-card').count()).toBe(1);
  await openOrder(page, order);
  await tap(page, 'One less');
  await page.getByText('23 pc').waitFor();
  await tapRepeatedly(page, 'Confirm');
  await finishWith(page, 'confirmed');
  const confirmed = await order.read();
  expect(confirmed.status).toBe('Confirmed');
  expect(confirmed.totalAmountToPaid).toBeCloseTo(order.totalAmountToPaid - order.products[0]!.price / 24);

  await openOrder(page, order);
  await tap(page, 'Edit order');
  await page.locator('app-edit-order').getByRole('button', { name: 'Remove' }).last().click();
  await tap(page, 'Save');
  await page.locator('app-unavailable-items').getByText('Farm milk').waitFor();
  await expectStoredTotal();
  await chooseOption(page, demoUsers.deliveryAgent.name);
  await page.getByText('Delivery Agent has been assigned successfully').waitFor();
  await page.getByRole('textbox', { name: 'Tracking Link' }).fill('On the noon van');
  await tap(page, 'Dispatched');
  await finishWith(page, 'dispatched');
  await openOrder(page, order);
  await tap(page, 'Delivered');
  await finishWith(page, 'delivered');
  // A search for a number finds the order in any status.
  await card(page, order).getByText('Delivered', { exact: true }).waitFor();
  expect(await order.read()).toMatchObject({
    ...{ status: 'Delivered', message: 'On the noon van', unavailable: { 0: 0, 1: 2 } },
    deliveryAgentId: demoUsers.deliveryAgent.uid,
  });
});

test('a rejected order goes to the same agent again on Enter, not on Escape', async ({ backend, page }) => {
  const order = await findOrder(backend, ({ deliveryStatus }) => deliveryStatus === 'rejected');
  await card(page, order).getByText('Select delivery agent').waitFor();
  await openOrder(page, order);
  const agents = page.getByRole('button', { name: 'Delivery Agent' });
  for (const [key, agent] of [
    ['Escape', 'Select delivery agent'],
    ['Enter', demoUsers.deliveryAgent.name],
  ] as const) {
    await agents.press('Enter');
    await page.locator('ion-popover:focus').press('ArrowDown');
    for (const next of ['ArrowDown', key]) await page.locator('ion-radio:focus').press(next);
    await page.locator('ion-popover').waitFor({ state: 'detached' });
    expect(await agents.getAttribute('aria-label')).toContain(agent);
  }
  await page.getByText('Delivery Agent has been assigned successfully').waitFor();
  expect((await order.read()).deliveryStatus).toBe('notStarted');
});

test('a return refunds no more than was paid, and Escape does not return the order', async ({
  backend,
  page,
}) => {
  const order = await findOrder(backend, ({ payment }) => payment.mode === 'cashfree');
  const readBalance = async () => (await backend.list<User>('users'))[order.userId]!.wallet.balance;
  const balance = await readBalance();
  await page.getByRole('tab', { name: 'Completed' }).click({ force: true });
  await openOrder(page, order);
  await tap(page, 'Returned');
  await page.locator('ion-alert:focus-within').waitFor();
  await page.keyboard.press('Escape');
  await page.locator('ion-alert').waitFor({ state: 'detached' });

  await tap(page, 'Returned');
  await answer(page, 'sold again', 'No');
  await answer(page, 'Do you want to add refund amount', 'Yes');
  await page.getByRole('spinbutton').fill('99999');
  await tap(page, 'Add');
  await page.locator('ion-alert', { hasText: 'or less' }).getByRole('spinbutton').fill('100.9');
  await answer(page, 'or less', 'Add');
  await finishWith(page, 'returned');
  expect(await readBalance()).toBeCloseTo(balance + 100.9);
});

test('the administrator is told when the order has moved on, and can cancel it with a reason', async ({
  backend,
  page,
}) => {
  const order = await findOrder(backend, ({ storePickupObj }) => 'charges' in storePickupObj);
  await page.getByRole('tab', { name: 'Products' }).click({ force: true });
  await page
    .locator('li', { hasText: 'Notebook' })
    .getByRole('button', { name: `ORD${order.orderId} - 2` })
    .click();
  await page.getByText('Store Pickup Address').waitFor();

  await tap(page, 'Reject');
  const colleague = await connectAsAdmin(backend);
  const argument = { orderId: order.orderId, status: 'Confirmed' };
  await colleague.request({ do: 'call', name: 'orders-changeStatus', argument });
  colleague.socket.close();
  await answer(page, 'reject this order', 'Yes');
  await answer(page, 'changed in the meantime', 'OK');

  await tap(page, 'Cancel');
  await answer(page, 'cancel this order', 'Yes');
  await tap(page, 'Submit and cancel order');
  await page.getByText('Please enter a valid reason.').waitFor();
  await page.getByRole('textbox', { name: 'Reason' }).fill('Closed for Onam');
  await tap(page, 'Submit and cancel order');
  await finishWith(page, 'cancelled');
  expect((await order.read()).cancelData).toEqual({ reason: 'Closed for Onam', by: 'Meera Nair (Store)' });
});
