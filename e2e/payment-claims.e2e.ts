import type { Page } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import type { Order } from '#domain/order/order';
import { FlakyProxy } from '#testing/flaky-proxy';
import { pricingSettings } from '#backend/demo/settings';
import { demoUsers } from '#backend/demo/users';
import { navigate, payWith, signIn, tap } from './support/actions.ts';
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
  await staffPage.getByText('Do you want to cancel the order?').waitFor();
  await confirm(staffPage, 'No');
  await agentPage.getByText('The customer says').waitFor({ state: 'detached' });
  await cash.waitFor();

  expect(await customer.request(claim)).toEqual({ status: 'pending' });
  await agentPage.getByText('The store has not checked it yet').waitFor();
  await tap(agentPage, 'Update');
  await confirm(agentPage, 'Yes');
  await expect.poll(async () => (await read()).payment.completed).toBe(true);
  await tap(staffPage, 'Check payment');
  await confirm(staffPage, 'Yes');
  await staffPage.getByText('Has the customer paid twice?').waitFor();
  await confirm(staffPage, /^No$/);
  await staffPage.getByText('The customer says').waitFor({ state: 'detached' });
  expect(await staffPage.getByText('To be paid back by the store').count()).toBe(0);
});

test('the customer sees every answer of staff about a payment, and what follows from it', async ({
  backend,
  newPage,
}) => {
  const custom = { active: true, name: 'Bank transfer', textMandatory: true };
  await backend.put('payment/info', { ...pricingSettings.payment, custom });
  const { orderId, userId } = (await backend.list<Order>('orders'))['demo-order-16']!;
  const { phoneNo } = Object.values(demoUsers).find(({ uid }) => uid === userId)!;
  const staff = await newPage({ device: 'laptop' });
  await signIn(staff, backend, demoUsers.administrator.phoneNo.slice(3));
  const customer = await newPage();
  await signIn(customer, backend, phoneNo.slice(3));
  await staff.goto(`/order-details;of=${orderId}`);
  await customer.goto(`/user-order-details;of=${orderId}`);

  const sees = (page: Page, text: string | RegExp) =>
    page.locator('.ion-page:not(.ion-page-hidden)').getByText(text).first().waitFor();
  const payButton = customer.getByRole('button', { name: 'do payment' });
  const reportPayment = async () => {
    await navigate(customer, () => payButton.click());
    await payWith(customer, 'Bank transfer');
    await customer.getByPlaceholder('Enter the details here').last().fill('Reference 4711');
    await tap(customer, 'Complete payment');
    await confirm(customer, 'OK');
    await customer.goto(`/user-order-details;of=${orderId}`);
    await sees(customer, 'You have reported a payment of ₹871.00');
    expect(await payButton.count()).toBe(0);
  };
  const correct = async (action: string) => {
    await tap(staff, 'Options: Payment Info');
    await staff.locator('ion-action-sheet').getByRole('button', { name: action }).click();
  };
  const record = async (amount: string) => {
    await staff.getByRole('spinbutton', { name: 'Record a payment' }).fill(amount);
    await confirm(staff, 'Add');
  };

  await reportPayment();
  await tap(staff, 'Check payment');
  await confirm(staff, 'Not yet');
  await sees(customer, 'You have reported a payment');
  await tap(staff, 'Check payment');
  await confirm(staff, /^No$/);
  await staff.getByText('Do you want to cancel the order?').waitFor();
  await confirm(staff, 'No');
  await payButton.waitFor();

  await reportPayment();
  await tap(staff, 'Check payment');
  await confirm(staff, 'Yes');
  await sees(customer, 'Payment is successful');

  await correct('Payment not received');
  await confirm(staff, 'No');
  await payButton.waitFor();
  await tap(staff, 'Record a payment');
  await record('800');
  await sees(customer, '−₹800.00');
  await sees(customer, '₹71.00');
  await tap(staff, 'Record a payment');
  await record('100');
  await sees(customer, 'Payment is successful');
  await sees(customer, 'To be paid back by the store');
  await sees(customer, '₹29.00');
  await tap(staff, 'Mark as paid back');
  await confirm(staff, 'Yes');
  await sees(customer, 'Paid back by the store');

  await tap(staff, /^Cancel$/);
  await confirm(staff, 'Yes');
  await staff.getByRole('textbox', { name: 'Reason' }).fill('Closed today');
  await tap(staff, 'Submit and cancel order');
  await confirm(staff, 'No');
  await confirm(staff, 'OK');
  await sees(customer, '₹871.00');
  await staff.goto(`/order-details;of=${orderId}`);
  await tap(staff, 'Refund to wallet');
  await confirm(staff, 'Yes');
  await customer.getByText('To be paid back by the store').waitFor({ state: 'detached' });
  await sees(customer, 'Refund to wallet');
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
