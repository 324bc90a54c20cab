import { expect, it, vi } from 'vitest';
import type { Order } from '#domain/order/order';
import { daily, startSubscriptionShop } from './testing/subscription-shop.ts';

const shop = await startSubscriptionShop();
const { callAsAdmin, merge, server, store } = shop;

it('notifies nobody of the orders at midnight, and once of all that come late together: their agent, or staff if they have none', async () => {
  await shop.reset();
  const milk = await shop.addMilk();
  const purchases: Order[] = [];
  for (const defaultDeliveryAgentId of ['eva', 'eva', 'eva', '', '']) {
    const customer = await shop.addCustomer();
    await merge(`users/${customer.uid}`, { defaultDeliveryAgentId });
    const purchase = await shop.placeOrder(customer, milk, daily(4));
    await callAsAdmin('payments-updatePaymentComplete', { orderId: purchase.orderId });
    await shop.setStatus(purchase, 'Confirmed');
    purchases.push(purchase);
  }
  await merge('users/eva', { role: 'deliveryAgent' });
  await merge('users/boss', { role: 'admin', deviceTokens: ['phone'] });
  const sendToUser = vi.spyOn(server.backend.push, 'sendToUser');
  const notifiedAt = async (day: string, time?: string) => {
    await shop.jumpTo(day, time);
    const queued = `select id from job where name = 'pushToUsers'`;
    await expect.poll(() => store.database.query(queued)).toEqual([]);
    return sendToUser.mock.calls.splice(0).map(([uid]) => uid);
  };
  expect(await notifiedAt('01-02')).toEqual([]);

  const { orderId, totalAmountToPaid: amount } = purchases[0]!;
  await callAsAdmin('payments-reviewManualPayment', { orderId, amount, answer: 'takenBack' });
  await merge('settings/store', { shopInactive: true });
  expect(await notifiedAt('01-03')).toEqual([]);
  await merge('settings/store', { shopInactive: false });
  expect((await notifiedAt('01-03', '08:01')).toSorted()).toEqual(['boss', 'eva']);
  await callAsAdmin('payments-updatePaymentComplete', { orderId });
  expect(await notifiedAt('01-03', '12:01')).toEqual(['eva']);
  expect(await notifiedAt('01-04')).toEqual([]);
});
