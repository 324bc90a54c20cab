import { randomUUID } from 'node:crypto';
import { beforeEach, expect, it } from 'vitest';
import type { ApiError } from '#domain/cloud/api-error';
import type { AnyPath } from '#domain/cloud/document-types';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { Order } from '#domain/order/order';
import { addDays, shopDay } from '#domain/time/shop-day';
import { startTestServer } from '#backend/testing/start-test-server';
import { TestShopper } from './testing/test-shopper.ts';

const server = await startTestServer();
const { store } = server.backend;
const merge = (path: string, data: object) => store.transaction(tx => tx.merge(path as AnyPath, data));
const timeZone = 'Asia/Kolkata';

const times = [
  { start: '09:00 AM', end: '12:00 PM' },
  { start: '05:00 PM', end: '08:00 PM' },
];
const days = [1, 2, 3].map(count => addDays(shopDay(new Date(), timeZone), count, timeZone));
const toTime = (day: number, time: number) => ({ scheduledDate: days[day]!, scheduledTime: times[time]! });
const tomorrow = toTime(0, 0);
await merge('features/delivery', {
  ...{ isAllowAllPincodes: true, defaultDeliveryAmt: '40', isDeliverySchedule: true, maxDaysOfDelivery: 7 },
  deliveryDays: ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'],
  timeSchedules: times,
});

const jars = Array.from({ length: 40 }, (_, index) => `jar${index}`);
const all = (units: number, ids = jars) => ids.map(id => [id, units] as const);

/** Restocks every product, and opens both times of each day for so many orders. */
const open = (stock: number, orderLimit: number) =>
  store.transaction(async tx => {
    const jar = { prodName: 'Jar', prodDesc: '', prodPrice: 100, status: true, stopWhenNoQty: true };
    for (const id of jars) await tx.set(`products/${id}` as AnyPath, { ...jar, productQty: String(stock) });
    const slots = times.map(time => ({ ...time, active: true, orderLimit, orderCreated: 0 }));
    for (const day of days)
      await tx.set(`features/delivery/manageSlots/${slotsDocumentId(day, timeZone)}`, { slots });
  });
beforeEach(async () => {
  await merge('payment/info', { autoConfirmOrder: false });
  await open(9, 10);
});

let lastNumber = 9_000_000_000;
async function createShopper(): Promise<TestShopper> {
  const { client, user } = await server.signIn(`+91${++lastNumber}`);
  await merge(`users/${user.uid}`, { name: 'Asha' });
  return new TestShopper(client, user.uid);
}

type Items = readonly (readonly [id: string, quantity: number])[];
const place = async (customer: TestShopper, items: Items, fields: Partial<Order> = {}) =>
  customer.place(await customer.order({ items, fields }));
/** Returns 'ordered', or why the order was rejected. */
const buy = (...order: Parameters<typeof place>): Promise<string> =>
  place(...order).then(
    () => 'ordered',
    (error: ApiError) => error.message,
  );

it('leaves every product and a delivery tomorrow to others, whatever two customers take without paying', async () => {
  for (const greedy of [await createShopper(), await createShopper()]) {
    expect(await buy(greedy, all(9))).not.toBe('ordered');
    for (const units of [4, 2, 1]) await buy(greedy, all(units));
    for (const day of [0, 1, 2])
      for (const time of [0, 1, 0, 1, 0, 1]) await buy(greedy, [['jar0', 1]], toTime(day, time));
  }
  const honest = await createShopper();
  for (const id of ['jar1', 'jar39']) expect(await buy(honest, [[id, 1]], tomorrow)).toBe('ordered');
});

it.each<[what: string, stock: number, items: Items]>([
  ['the last piece', 1, [['jar0', 1]]],
  ['all pieces of a product', 9, [['jar0', 9]]],
  ['a basket of last pieces', 1, all(1)],
  ['two pieces of each of forty products', 9, all(2)],
])('sells %s to a new customer, with the last delivery of the day', async (_, stock, items) => {
  await open(stock, 0);
  const path = `features/delivery/manageSlots/${slotsDocumentId(days[0]!, timeZone)}` as const;
  await merge(path, { slots: [{ ...times[0]!, active: true, orderLimit: 1, orderCreated: 0 }] });
  expect(await buy(await createShopper(), items, tomorrow)).toBe('ordered');
});

it('counts neither cancelled orders, nor those that staff have confirmed or the customer has paid', async () => {
  const customer = await createShopper();
  const buyTwo = () => place(customer, all(9, ['jar0', 'jar1']));
  const settle: ((order: Order & { id: string }) => Promise<unknown>)[] = [
    order => customer.cancelOrder(order),
    ({ id }) => merge(`orders/${id}`, { status: 'Confirmed' }),
    ({ id }) => merge(`orders/${id}`, { payment: { completed: true } }),
  ];
  for (const release of settle) {
    const order = await buyTwo();
    await open(9, 10);
    await expect(buyTwo()).rejects.toMatchObject({ message: 'too-much-unpaid' });
    await release(order);
    await open(9, 10);
  }
  await buyTwo();
});

it('lets a customer who has paid an order before hold more', async () => {
  const customer = await createShopper();
  const { id } = await place(customer, [['jar0', 1]]);
  const buyTen = () => buy(customer, all(9, jars.slice(0, 10)));
  await open(9, 10);
  expect(await buyTen()).toBe('too-much-unpaid');
  await merge(`orders/${id}`, { status: 'Delivered', claim: { mode: 'custom', amount: 140 } });
  expect(await buyTen()).toBe('too-much-unpaid');
  await merge(`orders/${id}`, { payment: { completed: true } });
  expect(await buyTen()).toBe('ordered');
  expect(await buy(customer, all(9, jars.slice(10)))).toBe('too-much-unpaid');
});

it('gives back no more after failed payments than a customer can hold', async () => {
  await merge('payment/info', { autoConfirmOrder: true, isCod: true, codPercentage: 100 });
  const customer = await createShopper();
  const orders: Awaited<ReturnType<typeof place>>[] = [];
  for (const index of [0, 1, 2]) {
    const items = all(9, jars.slice(2 * index, 2 * index + 2));
    const order = await place(customer, items, { autoConfirmOrder: true, ...toTime(index, 0) });
    orders.push(order);
    const payment = { completed: false, mode: null, details: null, status: 'failed' };
    await customer.write(`orders/${order.id}`, { payment });
  }
  const pay = ({ id, totalAmountToPaid }: Order & { id: string }) =>
    customer.call('payments-paymentWithCash', { id, totalAmountToPaid });
  await pay(orders[0]!);
  for (const order of orders.slice(1))
    await expect(pay(order)).rejects.toMatchObject({ message: 'too-much-unpaid' });

  const failedYesterday = {
    createdAt: new Date(Date.now() - 26 * 60 * 60_000),
    ...{ status: 'Pending', payment: { completed: false, mode: null, details: null, status: 'failed' } },
  };
  const payOld = async () => {
    await merge(`orders/${orders[0]!.id}`, failedYesterday);
    await pay(orders[0]!);
  };
  for (let count = 0; count < 10; count++) await payOld();
  await expect(payOld()).rejects.toMatchObject({ message: 'too-many-orders' });
});

it('reserves nothing for the unpaid deliveries of a subscriber who holds too much', async () => {
  const customer = await createShopper();
  const order = await place(customer, all(9, ['jar0', 'jar1']));
  const deliver = async (payment: Partial<Order['payment']>) => {
    const { ledger: _, ...fields } = order;
    const delivery = { ...fields, orderId: null, status: 'Confirmed', autoConfirmOrder: true } as const;
    const path = `orders/${randomUUID()}` as const;
    const products = [{ ...order.products[0]!, productId: 'jar2' }];
    const subscription = { id: 'jars' };
    await store.transaction(tx =>
      tx.set(path, { ...delivery, products, subscription, payment: { ...order.payment, ...payment } }),
    );
    return (await store.read(path))!.ledger!.stock.length;
  };
  expect(await deliver({ mode: 'cash' })).toBe(0);
  expect(await deliver({ mode: 'paytm', completed: true })).toBe(1);
});
