import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import type { Order } from '#domain/order/order';
import { FlakyProxy } from '#testing/flaky-proxy';
import { pricingSettings } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import { signIn, tap } from './support/actions.ts';
import { connectAs, connectAsAdmin } from './support/admin-client.ts';
import { demoOrdersTest as test } from './support/fixtures.ts';
import { confirm } from './support/staff-actions.ts';

test('a payment at the door counts once, although the customer reports it and the agent records it', async ({
  backend,
  newPage,
}) => {
  await backend.put('payment/info', {
    ...pricingSettings.payment,
    custom: { active: false, name: 'Bank transfer' },
  });
  const id = 'demo-order-13';
  const read = async () => (await backend.list<Order>('orders'))[id]!;
  const { orderId, userId, totalAmountToPaid } = await read();
  const customer = await connectAs(
    backend,
    Object.values(demoUsers).find(({ uid }) => uid === userId)!,
  );
  const admin = await connectAsAdmin(backend);
  await admin.request({
    do: 'call',
    name: 'orders-changeStatus',
    argument: { orderId, status: 'Dispatched' },
  });

  const agentPage = await newPage();
  await signIn(agentPage, backend, demoUsers.deliveryAgent.phoneNo.slice(3));
  await agentPage.goto(`/delivery-order-details;of=${orderId}`);
  const cash = agentPage.getByText(/will pay .* using/);
  await cash.waitFor();

  const order = { id, totalAmountToPaid, walletAmount: 0, cashbackAmount: 0 };
  const argument = { order, mode: 'custom', textDetails: 'x' };
  const claim = { do: 'call', name: 'payments-completeManualPayment', argument } as const;
  expect(await customer.request(claim)).toEqual({ status: 'pending' });
  await agentPage.getByText('The store has not checked it yet').waitFor();
  await cash.waitFor();

  const staffPage = await newPage({ device: 'laptop' });
  await signIn(staffPage, backend, demoUsers.administrator.phoneNo.slice(3));
  await staffPage.goto('/tabs/tabs/admin-orders');
  const card = staffPage.locator('app-order-card:visible', { hasText: `ORD${orderId}` });
  await card.getByText('Check payment').waitFor();
  await staffPage.goto(`/order-details;of=${orderId}`);
  await tap(staffPage, 'Check payment');
  await confirm(staffPage, 'Not yet');
  expect(await read()).toHaveProperty('claim');
  await tap(staffPage, 'Check payment');
  await confirm(staffPage, /^No$/);
  await agentPage.getByText('The customer says').waitFor({ state: 'detached' });
  await cash.waitFor();

  expect(await customer.request(claim)).toEqual({ status: 'pending' });
  await agentPage.getByText('The store has not checked it yet').waitFor();
  await tap(agentPage, 'Update');
  await expect.poll(async () => (await read()).payment.completed).toBe(true);
  await tap(staffPage, 'Check payment');
  await confirm(staffPage, 'Yes');
  await staffPage.getByText('Has the customer paid twice?').waitFor();
  await confirm(staffPage, /^No$/);
  await staffPage.getByText('The customer says').waitFor({ state: 'detached' });
  expect(await staffPage.getByText('To be paid back by the store').count()).toBe(0);
});

test('staff take back what they have recorded by mistake, and the customer sees it', async ({
  backend,
  newPage,
}) => {
  const id = 'demo-order-16';
  const { orderId, userId } = (await backend.list<Order>('orders'))[id]!;
  const staffPage = await newPage({ device: 'laptop' });
  await signIn(staffPage, backend, demoUsers.administrator.phoneNo.slice(3));
  const customerPage = await newPage();
  await signIn(
    customerPage,
    backend,
    Object.values(demoUsers)
      .find(({ uid }) => uid === userId)!
      .phoneNo.slice(3),
  );
  await customerPage.goto(`/user-order-details;of=${orderId}`);
  const openOrder = () => staffPage.goto(`/order-details;of=${orderId}`);
  const isPaid = (page: Page) => page.getByText(/paid using|Payment is successful/i);

  // A payment that never came.
  await openOrder();
  await tap(staffPage, 'Update');
  await confirm(staffPage, 'Yes');
  await confirm(staffPage, 'OK');
  await isPaid(customerPage).waitFor();
  await openOrder();
  await tap(staffPage, 'Payment not received');
  await confirm(staffPage, 'Payment not received');
  await isPaid(staffPage).waitFor({ state: 'detached' });
  await isPaid(customerPage).waitFor({ state: 'detached' });

  // A refund that has not been paid back yet.
  await tap(staffPage, 'Update');
  await confirm(staffPage, 'Yes');
  await confirm(staffPage, 'OK');
  await openOrder();
  await tap(staffPage, /^Cancel$/);
  await confirm(staffPage, 'Yes');
  await staffPage
    .locator('app-cancelled-reason textarea, app-cancelled-reason input')
    .first()
    .fill('Closed today');
  await tap(staffPage, /submit/i);
  await confirm(staffPage, 'No');
  await confirm(staffPage, 'OK');
  const owed = (page: Page) => page.getByText('To be paid back by the store');
  await owed(customerPage).waitFor();
  await openOrder();
  await tap(staffPage, 'Mark as paid back');
  await confirm(staffPage, 'Yes');
  await owed(customerPage).waitFor({ state: 'detached' });
});

test('staff whose answer was stored, but not confirmed, are told to check it', async ({
  backend,
  newPage,
}) => {
  const network = await FlakyProxy.to(backend.url);
  onTestFinished(() => network.close());
  const read = async () => (await backend.list<Order>('orders'))['demo-order-15']!;
  const staffPage = await newPage({ baseURL: network.url, device: 'laptop' });
  await signIn(staffPage, backend, demoUsers.administrator.phoneNo.slice(3));
  await staffPage.goto(`/order-details;of=${(await read()).orderId}`);
  await tap(staffPage, 'Check payment');
  network.dropResponses();
  await confirm(staffPage, 'Yes');
  await expect.poll(async () => (await read()).claim).toBeUndefined();
  network.disconnect();
  network.restore();
  await staffPage.getByText('Please check whether it worked').waitFor();
  await confirm(staffPage, 'OK');
  await staffPage.getByText('The customer says').waitFor({ state: 'detached' });
});
