import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import type { Order } from '#domain/order/order';
import { builtInEnvironment } from '#domain/config/environment';
import { Bus } from '#app/bus/bus';
import { ConfigService } from '#app/platform/config/config.service';
import { TestApp } from '../testing/test-app.ts';
import { UserService } from './user.service.ts';

let backend: BackendProcess;
let app: TestApp;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(() => {
  app = TestApp.start(backend);
  TestBed.inject(ConfigService).environment = { ...builtInEnvironment, scrollLimit: 2 };
});

/** Later than every timestamp in the demo data. */
let clock = new Date('2100-01-01').getTime();
const put = (orderId: number, fields: Partial<Order> = {}) =>
  backend.put(`orders/o${orderId}`, {
    ...{
      orderId,
      status: 'Pending',
      userId: 'other-user',
      products: [],
      payment: {},
      address: {},
      createdAt: new Date(clock++),
    },
    ...fields,
  });
const numbers = (orders: readonly Order[]) => orders.map(({ orderId }) => orderId).join(' ');

it("lists only the signed-in user's orders page by page, and updates when the first is placed", async () => {
  const phoneNo = '+911000000031';
  const uid = 'newcomer';
  await backend.put(`users/${uid}`, {
    name: 'Asha',
    phoneNo,
    loginMode: 'otp',
    setFromUI: true,
    role: 'user',
  });
  await app.signIn(phoneNo);
  await app.request('user:noOrderHistoryOfUser', 'user:getAllOrdersOfUser');
  const first = app.next('user:publishAllOrdersOfUser');
  await put(9001, { userId: uid });
  expect(numbers((await first)[0])).toBe('9001');
  for (const [orderId, page] of [
    [9003, '9003 9001'],
    [9004, '9004 9003'],
  ] as const) {
    const updated = app.next('user:publishAllOrdersOfUser');
    await put(orderId, { userId: uid });
    expect(numbers((await updated)[0])).toBe(page);
  }
  const all = await app.request('user:publishAllOrdersOfUser', 'user:loadMoreOrdersOfUser');
  expect(numbers(all[0])).toBe('9004 9003 9001');
  await app.request('user:noMoreOrdersOfUser', 'user:loadMoreOrdersOfUser');
  await put(9002);
  const findByNumber = async (number: number) =>
    numbers(
      (
        await app.request('user:publishOrderDetailsWithOrderId', 'user:getOrderDetailsWithOrderId', number)
      )[0],
    );
  expect(await findByNumber(9001)).toBe('9001');
  expect(await findByNumber(9002)).toBe('');
});

it('paginates open and closed orders for admins, keeps them live, and reloads all pages on the next visit', async () => {
  await app.signIn('+911000000001');
  for (const orderId of [9011, 9012, 9013, 9014]) await put(orderId);
  for (const orderId of [9021, 9022]) await put(orderId, { status: 'Delivered' });
  const first = await app.request('user:publishPendingOrdersForAdmin', 'user:getPendingOrdersForAdmin');
  expect(numbers(first[0])).toBe('9014 9013');
  const more = await app.request('user:publishPendingOrdersForAdmin', 'user:loadMorePendingOrdersForAdmin');
  expect(numbers(more[0])).toBe('9014 9013 9012 9011');
  const revisited = await app.request('user:publishPendingOrdersForAdmin', 'user:getPendingOrdersForAdmin');
  expect(numbers(revisited[0])).toBe('9014 9013 9012 9011');

  const changed = app.next('user:publishPendingOrdersForAdmin');
  await put(9013, { status: 'Delivered' });
  expect(numbers((await changed)[0])).not.toContain('9013');
  const closed = await app.request('user:publishCompletedOrdersForAdmin', 'user:getCompletedOrdersForAdmin');
  expect(numbers(closed[0])).toBe('9013 9022');
  await app.request('user:publishCompletedOrdersForAdmin', 'user:loadMoreCompletedOrdersForAdmin');
  await app.request('user:noMoreCompletedOrdersForAdmin', 'user:loadMoreCompletedOrdersForAdmin');
});

it('keeps a long list complete and in order while orders come and go, and updates it until the page is left', async () => {
  TestBed.inject(ConfigService).environment = { ...builtInEnvironment, scrollLimit: 1 };
  await app.signIn('+911000000001');
  const placed = Array.from({ length: 12 }, (_, index) => 9060 + index);
  for (const orderId of placed) await put(orderId);
  const bus = TestBed.inject(Bus);
  const rows = 'user:publishPendingOrdersForAdmin';
  const whenPublished = async (expected: readonly number[], change: () => unknown) => {
    let latest = '';
    const stopListening = bus.on(rows, orders => void (latest = numbers(orders)));
    await change();
    await vi.waitFor(() => expect(latest).toBe(expected.toReversed().join(' ')));
    stopListening();
  };
  await app.request(rows, 'user:getPendingOrdersForAdmin');
  // Only the first ten are live. The oldest of them stays when a new one comes.
  for (let page = 2; page <= 10; page++) await app.request(rows, 'user:loadMorePendingOrdersForAdmin');
  await whenPublished([...placed.slice(2), 9072], () => put(9072));
  await app.request(rows, 'user:loadMorePendingOrdersForAdmin');
  const left = [...placed.slice(1), 9072].filter(orderId => orderId !== 9069);
  await whenPublished(left, () => put(9069, { status: 'Delivered' }));

  bus.publish('user:removePendingOrdersSubs');
  await put(9065, { status: 'Delivered' });
  await put(9073);
  await whenPublished([...left.filter(orderId => orderId !== 9065), 9073], () =>
    bus.publish('user:getPendingOrdersForAdmin'),
  );
});

it('lists only their own undispatched orders for vendors', async () => {
  const uid = await app.signIn('+911000000004');
  await put(9031, { vendorId: uid, vendorIds: [uid] });
  await put(9032, { vendorId: 'another', vendorIds: ['another'] });
  await put(9033, { vendorId: uid, vendorIds: [uid], status: 'Delivered' });
  const orders = await TestBed.inject(UserService).getProductsNeedToDeliverForAdmin();
  expect(numbers(orders)).toBe('9031');
});

it("finds any order by its number, and a customer's orders in the requested statuses", async () => {
  await app.signIn('+911000000001');
  const phoneNo = '+911000000041';
  const customer = { name: 'Zubeida Khan', lowercaseName: 'zubeida khan', phoneNo, role: 'user' };
  await backend.put('users/zubeida', customer);
  await put(9041, { userId: 'zubeida' });
  await put(9042, { userId: 'zubeida', status: 'Delivered' });
  const find = async (text: string) =>
    numbers(await TestBed.inject(UserService).findOrders(text, ['Pending', 'Confirmed']));
  for (const text of ['9042', 'ord9042', '९०४२']) expect(await find(text)).toBe('9042');
  for (const text of ['zubei', '1000000041']) expect(await find(text)).toBe('9041');
  expect(await find('ORD90420')).toBe('');
});
