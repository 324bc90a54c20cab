import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Order } from '#domain/order/order';
import type { BackendProcess } from '#testing/backend-process';
import { demoUsers, type DemoUser } from '#backend/demo/users';
import { TestShopper } from '#backend/modules/orders/testing/test-shopper';
import { goTo, navigate, payWith, signIn, tap } from './support/actions.ts';
import { connectAs, connectAsAdmin } from './support/admin-client.ts';
import { test } from './support/fixtures.ts';
import { confirm } from './support/staff-actions.ts';

const { administrator, shopper, vendor } = demoUsers;
const localNumber = ({ phoneNo }: DemoUser) => phoneNo.slice(3);
const readOrder = async (backend: BackendProcess, id: string) => (await backend.list<Order>('orders'))[id]!;

/** Moves the order on as staff, which leads back to the list of orders. */
async function moveOn(staff: Page, orderId: number, buttons: readonly string[]): Promise<void> {
  for (const button of buttons) {
    await staff.goto(`/order-details;of=${orderId}`);
    await tap(staff, button);
    await staff.getByText('successfully').waitFor();
    await confirm(staff, 'OK');
    await staff.locator('app-order-details').waitFor({ state: 'detached' });
  }
}

const expectStatus = (customer: Page, status: string) =>
  customer.locator('app-order-items app-order-status').getByText(status).waitFor();

test('a vendor has only one of three packs, and the customer pays for one', async ({ backend, newPage }) => {
  const client = await connectAs(backend, shopper);
  const buyer = new TestShopper(client, shopper.uid);
  const items = [
    ['sea-salt', 3],
    ['mango-pickle', 1],
  ] as const;
  const placed = await buyer.place(await buyer.order({ items, fields: { autoConfirmOrder: true } }));
  await buyer.call('payments-paymentWithCash', placed);
  client.socket.close();
  const { orderId, totalAmountToPaid: total } = await readOrder(backend, placed.id);
  const salt = placed.products.find(({ productId }) => productId === 'sea-salt')!;
  const customer = await newPage();
  await signIn(customer, backend, localNumber(shopper));
  await customer.goto(`/user-order-details;of=${orderId}`);

  const vendorPage = await newPage();
  await signIn(vendorPage, backend, localNumber(vendor));
  await goTo(vendorPage, 'Orders');
  const card = vendorPage.locator('app-order-card', { hasText: `ORD${orderId}` });
  await navigate(vendorPage, () => card.getByRole('button', { name: 'View order' }).click());
  const details = vendorPage.locator('app-vendor-order-details');
  for (const left of [2, 1]) {
    await details.getByRole('group', { name: 'Sea salt' }).getByRole('button', { name: 'One more' }).click();
    await details.getByText(`Accepted quantity: ${left}`).waitFor();
  }
  await tap(vendorPage, 'Ready to dispatch');
  await tap(vendorPage, 'Yes');
  await confirm(vendorPage, 'OK');

  const price = total - 2 * salt.price;
  await customer.locator('app-unavailable-items').getByText('Sea salt').waitFor();
  await customer.locator('app-order-prices').getByText(price.toFixed(2)).first().waitFor();
  const admin = await connectAsAdmin(backend);
  for (const status of ['Dispatched', 'Delivered'])
    await admin.request({ do: 'call', name: 'orders-changeStatus', argument: { orderId, status } });
  admin.socket.close();
  await expectStatus(customer, 'Delivered');
  expect((await readOrder(backend, placed.id)).ledger?.paid?.other).toBeCloseTo(price);
});

test('a quotation goes from the question to the door', async ({ backend, newPage }) => {
  const customer = await newPage();
  await signIn(customer, backend, localNumber(shopper));
  await customer.goto('/product-details;of=wedding-flowers');
  await tap(customer, 'Buy now');
  await tap(customer, 'Place order');
  await customer.getByText('Your quotation list has been submitted').waitFor();
  await confirm(customer, 'OK');
  const [id, { orderId }] = Object.entries(await backend.list<Order>('orders')).find(
    ([, { orderType }]) => orderType === 'quotation',
  )!;

  const staff = await newPage({ device: 'laptop' });
  await signIn(staff, backend, localNumber(administrator));
  await staff.goto(`/order-details;of=${orderId}`);
  await tap(staff, 'Confirm');
  await staff.getByText('This request has no prices yet').waitFor();
  await confirm(staff, 'OK');
  // The price is entered with the command line.
  const [line] = (await readOrder(backend, id)).products;
  await backend.change(`orders/${id}`, {
    ...{ products: [{ ...line, price: 4200, mrpPrice: 4200 }] },
    ...{ totalMrp: 4200, productsPrice: 4200, totalAmountToPaid: 4200 },
  });
  await moveOn(staff, orderId!, ['Confirm']);

  await customer.goto('/tabs/tabs/chat-bot');
  await navigate(customer, () => tap(customer, 'do Payment'));
  await customer.locator('app-payment-form').getByText('₹4,200.00').first().waitFor();
  await payWith(customer, 'Cash on delivery');
  await confirm(customer, 'OK');
  await customer.goto(`/user-order-details;of=${orderId}`);
  await moveOn(staff, orderId!, ['Dispatched', 'Delivered']);
  await expectStatus(customer, 'Delivered');
  expect((await readOrder(backend, id)).ledger?.paid).toMatchObject({ other: 4200 });
});
