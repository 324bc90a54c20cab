import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import type { Order } from '#domain/order/order';
import type { Product } from '#domain/product/product';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import { createPlan } from '#domain/subscription/subscription-plan';
import { fromShopTime } from '#domain/time/shop-clock';
import type { User } from '#domain/user/user';
import type { BackendProcess } from '#testing/backend-process';
import { FlakyProxy } from '#testing/flaky-proxy';
import { subscriptionSettings } from '#backend/demo/features';
import { pricingSettings } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import { TestShopper, type OrderInput } from '#backend/modules/orders/testing/test-shopper';
import { navigate, signIn, tap } from './support/actions.ts';
import { connectAs, connectAsAdmin } from './support/admin-client.ts';
import { movableClockTest as test } from './support/fixtures.ts';
import { confirm, openModal } from './support/staff-actions.ts';

const { administrator, shopper } = demoUsers;

/** Delivers an order of the demo shopper, which is paid by hand. */
async function deliver(backend: BackendProcess, input: OrderInput) {
  await backend.put('payment/info', { ...pricingSettings.payment, autoConfirmOrder: false });
  const client = await connectAs(backend, shopper);
  const buyer = new TestShopper(client, shopper.uid);
  const { id, orderId } = await buyer.place(await buyer.order(input));
  client.socket.close();
  const admin = await connectAsAdmin(backend);
  const callAsAdmin = (name: string, argument: object) => admin.request({ do: 'call', name, argument });
  await callAsAdmin('orders-changeStatus', { orderId, status: 'Confirmed' });
  await callAsAdmin('payments-updatePaymentComplete', { orderId });
  for (const status of ['Dispatched', 'Delivered'])
    await callAsAdmin('orders-changeStatus', { orderId, status });
  const read = async () => (await backend.list<Order>('orders'))[id]!;
  return { id, orderId: orderId!, callAsAdmin, read };
}

async function open(page: Page, backend: BackendProcess, orderId: number, isStaff = false): Promise<Page> {
  const { phoneNo } = isStaff ? administrator : shopper;
  await signIn(page, backend, phoneNo.slice(3));
  await page.goto(`/${isStaff ? 'order-details' : 'user-order-details'};of=${orderId}`);
  return page;
}

const readBalance = async (backend: BackendProcess) =>
  (await backend.list<User>('users'))[shopper.uid]!.wallet.balance;

const addOne = (staff: Page, name: string) =>
  staff
    .locator('app-return-items')
    .getByRole('group', { name })
    .getByRole('button', { name: 'One more' })
    .click();

/** Answers what staff are asked about the chosen items. The price is filled in. */
async function answer(
  staff: Page,
  isSellable: boolean,
  toWallet: boolean,
  price: string,
  beforeLastAnswer?: () => unknown,
): Promise<void> {
  await tap(staff, 'Next');
  await staff.getByText('Can the returned goods be sold again?').waitFor();
  await confirm(staff, isSellable ? 'Yes' : 'No');
  await staff.getByText('Do you want to add refund amount to user wallet?').waitFor();
  await confirm(staff, toWallet ? 'Yes' : 'No');
  const amount = staff.getByRole('spinbutton', { name: 'Enter refund amount' });
  await amount.waitFor();
  expect(await amount.inputValue()).toBe(price);
  await beforeLastAnswer?.();
  await confirm(staff, 'Add');
}

test('shoes come back, and the dress that was ordered with them can come back later', async ({
  backend,
  newPage,
}) => {
  // The products differ from a demo product only in name and price.
  const umbrella = (await backend.list<Product>('products'))['umbrella']!;
  for (const [id, prodName, prodPrice] of [
    ['shoes', 'Running shoes', 999],
    ['dress', 'Summer dress', 1500],
  ] as const)
    await backend.put(`products/${id}`, {
      ...umbrella,
      prodName,
      prodPrice,
      discountedPrice: prodPrice,
      productQty: '5',
    });
  const { orderId } = await deliver(backend, {
    items: [
      ['shoes', 1],
      ['dress', 1],
    ],
  });
  const customer = await open(await newPage(), backend, orderId);
  const staff = await open(await newPage({ device: 'laptop' }), backend, orderId, true);
  const stockOf = async (id: string) => (await backend.list<Product>('products'))[id]!.productQty;
  const balance = await readBalance(backend);

  await openModal(staff, 'Returned');
  await addOne(staff, 'Running shoes');
  await answer(staff, true, true, '999');
  for (const page of [customer, staff]) {
    const returned = page.locator('app-returned-items');
    await returned.getByText('Running shoes').waitFor();
    expect(await returned.getByText('Summer dress').count()).toBe(0);
    await page.locator('app-order-items app-order-status').getByText('Delivered').waitFor();
  }
  expect([await stockOf('shoes'), await stockOf('dress')]).toEqual(['5', '4']);
  expect(await readBalance(backend)).toBeCloseTo(balance + 999);

  await openModal(staff, 'Returned');
  await addOne(staff, 'Summer dress');
  await answer(staff, false, false, '1500');
  await staff.getByText('Order has been returned successfully').waitFor();
  await confirm(staff, 'OK');
  await customer.locator('app-order-items app-order-status').getByText('Returned').waitFor();
  await customer.locator('app-returned-items').getByText('Summer dress').waitFor();
  await customer.getByText('To be paid back by the store').waitFor();
  expect(await stockOf('dress')).toBe('4');
  await customer.goto('/tabs/tabs/chat-bot');
  await customer.getByText('Your order is returned').waitFor();
});

test('rotten lemons come back, the subscription that was ordered with them goes on, and its missing day is credited', async ({
  backend,
  newPage,
}) => {
  await backend.put('settings/subscription', subscriptionSettings);
  const subData = createPlan({ type: 'daily', length: 5, qtyPerDay: 1 });
  const water = { productId: 'drinking-water', quantity: 5, orderType: 'subscription', subData } as const;
  const input = { items: [['ginger', 2]] as const, lines: [water] };
  const { orderId, callAsAdmin } = await deliver(backend, input);
  const customer = await open(await newPage(), backend, orderId);
  const staff = await open(await newPage(), backend, orderId, true);
  await openModal(staff, 'Returned');
  await staff.getByText('It ends when you mark it as returned.').waitFor();
  await addOne(staff, 'Ginger');
  await addOne(staff, 'Ginger');
  await answer(staff, false, true, '36');
  await customer.locator('app-returned-items').getByText('Ginger').waitFor();
  await customer.goto('/user-subscriptions');
  await customer.getByText('Drinking water').waitFor();

  // The shop has no water on the first day, which was invoiced with the order.
  const [subscription] = Object.values(await backend.list<ProductSubscription>('subscriptions'));
  backend.setClock(fromShopTime(subscription!.ordersAt[0]!, '00:01', 'Asia/Kolkata'));
  const findDay = async () =>
    Object.values(await backend.list<Order>('orders')).find(({ subscription }) => subscription)?.orderId;
  await expect.poll(findDay).toBeDefined();
  const day = await findDay();
  await callAsAdmin('orders-saveUnavailableProducts', { orderId: day, unavailable: { 0: 1 } });
  for (const page of [customer, staff]) {
    await page.goto(`/${page === staff ? 'order-details' : 'user-order-details'};of=${day}`);
    await page.getByRole('button', { name: 'View Credit Note' }).waitFor();
    expect(await page.getByRole('button', { name: 'Generate Invoice' }).count()).toBe(0);
    await navigate(page, () => tap(page, 'View Credit Note'));
    await page.locator('app-pdf-view').getByText('Credit Note', { exact: true }).waitFor();
  }
});

test('pays a refund once, although a colleague has changed the order and an answer was lost', async ({
  backend,
  newPage,
}) => {
  const network = await FlakyProxy.to(backend.url);
  onTestFinished(() => network.close());
  const items = [
    ['ginger', 1],
    ['mango-pickle', 1],
  ] as const;
  const { id, orderId, callAsAdmin, read } = await deliver(backend, { items });
  const staff = await open(await newPage({ baseURL: network.url }), backend, orderId, true);
  const balance = await readBalance(backend);
  const returnPickle = async (price: string, beforeLastAnswer: () => unknown) => {
    await staff.getByRole('button', { name: 'Returned' }).dblclick();
    await addOne(staff, 'Mango pickle');
    await answer(staff, true, true, price, beforeLastAnswer);
  };

  const ofColleague = { order: { id }, returned: { 0: 1 }, refundAmount: 18 };
  await returnPickle('130', () => callAsAdmin('orders-returnOrderByAdmin', ofColleague));
  await staff.getByText('This order was changed in the meantime').waitFor();
  await confirm(staff, 'OK');
  await staff.locator('app-returned-items').getByText('Ginger').waitFor();

  // With the last item, the delivery charge goes back, too.
  await returnPickle('170', () => network.dropResponses());
  await expect.poll(async () => (await read()).status).toBe('Returned');
  network.disconnect();
  network.restore();
  await staff.getByText('Order has been returned successfully').waitFor();
  expect(await readBalance(backend)).toBeCloseTo(balance + 18 + 170);
});
