import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import type { Order } from '#domain/order/order';
import { builtInEnvironment } from '#domain/config/environment';
import { ConfigService } from '#app/platform/config/config.service';
import { TestApp } from '../testing/test-app.ts';
import { UserService } from './user.service.ts';

let shop: BackendProcess;
let phone: TestApp;

beforeAll(async () => void (shop = await BackendProcess.open()), 60_000);
afterAll(() => shop.close());
beforeEach(() => {
  localStorage.clear();
  phone = TestApp.start(shop);
  TestBed.inject(ConfigService).environment = { ...builtInEnvironment, scrollLimit: 2 };
});

/** Later than everything in the demo shop. */
let clock = new Date('2100-01-01').getTime();
const put = (orderId: number, fields: Partial<Order> = {}) =>
  shop.put(`orders/o${orderId}`, {
    ...{
      orderId,
      status: 'Pending',
      userId: 'somebody',
      products: [],
      payment: {},
      createdAt: new Date(clock++),
    },
    ...fields,
  });
const numbers = (orders: readonly Order[]) => orders.map(({ orderId }) => orderId).join(' ');

it('lists the orders of whoever is signed in, from the first one on', async () => {
  const phoneNo = '+911000000031';
  const uid = 'newcomer';
  await shop.put(`users/${uid}`, { name: 'Asha', phoneNo, loginMode: 'otp', setFromUI: true, role: 'user' });
  await phone.signIn(phoneNo);
  await phone.ask('user:noOrderHistoryOfUser', 'user:getAllOrdersOfUser');
  const first = phone.next('user:publishAllOrdersOfUser');
  await put(9001, { userId: uid });
  expect(numbers((await first)[0])).toBe('9001');
  await put(9002);
  const found = async (number: number) =>
    numbers(
      (await phone.ask('user:publishOrderDetailsWithOrderId', 'user:getOrderDetailsWithOrderId', number))[0],
    );
  expect(await found(9001)).toBe('9001');
  expect(await found(9002)).toBe('');
});

it('gives the administrator open and closed orders page by page, and follows them', async () => {
  await phone.signIn('+911000000001');
  for (const orderId of [9011, 9012, 9013, 9014]) await put(orderId);
  for (const orderId of [9021, 9022]) await put(orderId, { status: 'Delivered' });
  const first = await phone.ask('user:publishPendingOrdersForAdmin', 'user:getPendingOrdersForAdmin');
  expect(numbers(first[0])).toBe('9014 9013');
  const more = await phone.ask('user:publishPendingOrdersForAdmin', 'user:loadMorePendingOrdersForAdmin');
  expect(numbers(more[0])).toBe('9014 9013 9012 9011');

  const changed = phone.next('user:publishPendingOrdersForAdmin');
  await put(9013, { status: 'Delivered' });
  expect(numbers((await changed)[0])).not.toContain('9013');
  const closed = await phone.ask('user:publishCompletedOrdersForAdmin', 'user:getCompletedOrdersForAdmin');
  expect(numbers(closed[0])).toBe('9013 9022');
  await phone.ask('user:publishCompletedOrdersForAdmin', 'user:loadMoreCompletedOrdersForAdmin');
  await phone.ask('user:noMoreCompletedOrdersForAdmin', 'user:loadMoreCompletedOrdersForAdmin');
});

it('gives vendors the goods to send for them alone', async () => {
  const uid = await phone.signIn('+911000000004');
  await put(9031, { vendorId: uid, vendorIds: [uid] });
  await put(9032, { vendorId: 'another', vendorIds: ['another'] });
  await put(9033, { vendorId: uid, vendorIds: [uid], status: 'Delivered' });
  const orders = await TestBed.inject(UserService).getProductsNeedToDeliverForAdmin();
  expect(numbers(orders)).toBe('9031');
});
