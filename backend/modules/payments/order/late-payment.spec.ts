import { beforeEach, expect, it } from 'vitest';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { DeliveryPromise, Order } from '#domain/order/order';
import { findOrderObstacles } from '#domain/order/order-obstacles';
import { addDays, formatLongDate, shopDay } from '#domain/time/shop-day';
import { weekdays } from '#domain/time/weekdays';

import { paymentProofPath } from '../payments.uploads.ts';
import { startPaymentShop } from '../testing/payment-shop.ts';

const shop = await startPaymentShop();
const timeZone = 'Asia/Kolkata';
const CASH = 'payments-paymentWithCash';
const slot = { start: '09:00 AM', end: '12:00 PM' };
const inDays = (days: number) => addDays(shopDay(new Date(), timeZone), days, timeZone);
const longDate = (days: number) => formatLongDate(inDays(days), timeZone);
const schedule = {
  isDeliverySchedule: true,
  maxDaysOfDelivery: 3,
  deliveryDays: weekdays,
  timeSchedules: [slot],
};
const noPromise: DeliveryPromise = {
  ...{ scheduledDate: '', scheduledTime: '', instantDelivery: { selected: false } },
  estimatedDeliveryTime: '',
};
const orderedAt = inDays(-3);

const closeDays = async (...days: number[]) => {
  for (const day of days)
    await shop.set(`features/delivery/manageSlots/${slotsDocumentId(inDays(day), timeZone)}`, {
      slots: [{ ...slot, active: false, orderLimit: 0, orderCreated: 0 }],
    });
};

beforeEach(async () => {
  await shop.resetSettings();
  for (const { id } of await shop.store.list('features/delivery/manageSlots'))
    await shop.store.transaction(tx => tx.delete(`features/delivery/manageSlots/${id}`));
});

async function placeOrder(fields: Partial<Order>) {
  const customer = await shop.addCustomer({ balance: 500, cashback: 0 });
  const id = await customer.placeOrder(await shop.addProduct());
  await shop.merge(`orders/${id}`, { createdAt: orderedAt, ...fields });
  return { customer, id };
}

const passed = { scheduledDate: inDays(-1), scheduledTime: slot };
const closed = { scheduledDate: inDays(1), scheduledTime: slot };

it.each<
  [
    string,
    Partial<Order>,
    Partial<DeliverySettings>,
    closedDays: number[],
    expected: Partial<Order> | 'refused',
  ]
>([
  ['a time that has passed', passed, schedule, [], 'refused'],
  [
    'a time that has passed, confirmed late by staff',
    { ...passed, status: 'Confirmed' },
    schedule,
    [],
    'refused',
  ],
  ['a time that staff have closed', closed, schedule, [1], 'refused'],
  ['a closed time in a week that is closed', closed, schedule, [1, 2, 3], noPromise],
  ['a time that has passed, in a shop without a schedule now', passed, {}, [], noPromise],
  [
    'a time that can be kept',
    { ...closed, scheduledDate: inDays(2) },
    schedule,
    [1],
    { scheduledDate: inDays(2) },
  ],
  [
    'instant delivery three days ago',
    { instantDelivery: { selected: true, time: '2 hrs' } },
    { estimatedTime: '1:0:0' },
    [],
    { ...noPromise, estimatedDeliveryTime: longDate(1) },
  ],
  [
    'an estimated day that is over',
    { estimatedDeliveryTime: longDate(-1) },
    { isStoreDelivery: { isActive: true, estimatedTime: '2:0:0' } },
    [],
    { ...noPromise, estimatedDeliveryTime: longDate(2) },
  ],
  ['a pickup at the store', { ...passed, storePickupObj: { charges: 0 } }, schedule, [], passed],
  [
    'a time that had passed when it was dispatched',
    { ...passed, status: 'Dispatched' },
    schedule,
    [],
    passed,
  ],
])('settles the delivery time with a late payment: %s', async (_, fields, settings, closedDays, expected) => {
  const { customer, id } = await placeOrder(fields);
  await shop.merge('features/delivery', settings);
  await closeDays(...closedDays);
  const pay = () => customer.settle(CASH, id);
  if (expected !== 'refused') {
    await pay();
    return expect(await shop.readOrder(id)).toMatchObject({ ...expected, payment: { mode: 'cash' } });
  }
  await expect(pay()).rejects.toThrow('delivery-time-taken');
  await expect(customer.startOrderPayment('razorpay', id)).rejects.toThrow('delivery-time-taken');
  await customer.call(CASH, { ...(await shop.readOrder(id)), scheduledDate: inDays(3), scheduledTime: slot });
  expect(await shop.readOrder(id)).toMatchObject({ status: 'Confirmed', scheduledDate: inDays(3) });
});

it('replaces an instant promise with the time that the customer chooses', async () => {
  await shop.merge('features/delivery', schedule);
  const { customer, id } = await placeOrder({ instantDelivery: { selected: true, time: '2 hrs' } });
  const chosen = { scheduledDate: inDays(2), scheduledTime: slot };
  await customer.call(CASH, { ...(await shop.readOrder(id)), ...chosen });
  expect(await shop.readOrder(id)).toMatchObject({ ...noPromise, ...chosen });
});

it.each(['a proof', 'a gateway'])(
  'takes money that has left the customer by %s, and marks the order',
  async by => {
    await shop.merge('features/delivery', schedule);
    await shop.merge('payment/info', { upiManual: { active: true, upiId: 'shop@upi' } });
    const { customer, id } = await placeOrder(closed);
    const attempt = by === 'a gateway' ? await customer.startOrderPayment('razorpay', id) : undefined;
    await closeDays(1);
    if (attempt) {
      await shop.sandbox.pay(attempt);
      await customer.check(attempt);
    } else {
      const order = await shop.readOrder(id);
      await shop.set(paymentProofPath(id), { url: 'proof.png' });
      await customer.call('payments-completeManualPayment', {
        order,
        mode: 'upiManual',
        screenshot: 'proof.png',
      });
    }
    const order = await shop.readOrder(id);
    expect(order).toMatchObject({ status: 'Confirmed', payment: { completed: by === 'a gateway' } });
    const [daySlots] = await shop.store.list('features/delivery/manageSlots');
    expect(findOrderObstacles(order, { now: new Date(), timeZone, daySlots })).toMatchObject({
      time: 'closed',
    });
  },
);
