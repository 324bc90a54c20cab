import { beforeEach, describe, expect, it } from 'vitest';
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

const unpaid = { completed: false, mode: null, details: null };
const night = { start: '06:00 PM', end: '02:00 AM' };
const expected = { scheduledDate: '', estimatedDeliveryTime: longDate(1) };

describe.each<[string, Partial<Order>]>([
  ['the shop has confirmed the order', { status: 'Confirmed' }],
  ['a card was declined', { payment: { ...unpaid, status: 'failed' } }],
])('once %s', (_, state) => {
  it.each<[string, agreed: Partial<Order>, canChange?: boolean]>([
    ['a time that the order itself has filled', closed],
    ['a time today, after the last order for today', { scheduledDate: inDays(0), scheduledTime: night }],
    ['delivery within hours', { createdAt: new Date(), instantDelivery: { selected: true, time: '2 hrs' } }],
    ['the day of an option without a schedule', { ...expected, deliveryOption: 'Express' }, false],
    ['a quotation without a time', { orderType: 'quotation', status: 'Confirmed' }],
  ])('keeps %s, unless the customer chooses another', async (_, agreed, canChange = true) => {
    const tomorrow = `features/delivery/manageSlots/${slotsDocumentId(inDays(1), timeZone)}`;
    const { customer, id } = await placeOrder({});
    await shop.merge('features/delivery', { ...schedule, isDeliveryScheduleMandatory: true });
    await shop.set('features/delivery/custom/Express', { estimatedTime: '1:0:0' });
    await shop.set(tomorrow, { slots: [{ ...slot, active: true, orderLimit: 1, orderCreated: 0 }] });
    await shop.merge(`orders/${id}`, { ...state, ...agreed });
    const before = await shop.readOrder(id);
    await customer.call(CASH, { ...before, scheduledDate: '', scheduledTime: '' });
    const paid = await shop.readOrder(id);
    expect(paid).toMatchObject({ ...agreed, status: 'Confirmed', payment: { mode: 'cash' } });
    expect([paid.scheduledDate, paid.scheduledTime]).toEqual([before.scheduledDate, before.scheduledTime]);
    const [day] = await shop.store.list('features/delivery/manageSlots');
    expect(day!.slots[0]!.orderCreated).toBe(agreed === closed ? 1 : 0);

    const other = { scheduledDate: inDays(2), scheduledTime: slot };
    const change = customer.call(CASH, { ...paid, ...other });
    if (!canChange) return expect(change).rejects.toThrow('delivery-time-taken');
    await change;
    expect(await shop.readOrder(id)).toMatchObject({ ...noPromise, ...other });
  });
});

it('asks for another time if others have filled it after a declined card', async () => {
  await shop.merge('features/delivery', schedule);
  const day = `features/delivery/manageSlots/${slotsDocumentId(inDays(1), timeZone)}`;
  const setPlaces = (orderLimit: number) =>
    shop.set(day, { slots: [{ ...slot, active: true, orderLimit, orderCreated: 1 }] });
  const { customer, id } = await placeOrder({ ...closed, payment: { ...unpaid, status: 'failed' } });
  await setPlaces(1);
  await expect(customer.settle(CASH, id)).rejects.toThrow('delivery-time-taken');
  await setPlaces(2);
  await customer.settle(CASH, id);
  expect(await shop.readOrder(id)).toMatchObject({ ...closed, status: 'Confirmed' });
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
