import { TestBed } from '@angular/core/testing';
import { BackendProcess } from '#testing/backend-process';
import { builtInEnvironment } from '#domain/config/environment';
import type { Order } from '#domain/order/order';
import { isOrderConflict } from '#app/pages/delivery/delivery-actions';
import { ConfigService } from '#app/platform/config/config.service';
import { LabelService } from '#app/platform/labels/label.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { TestApp } from '../testing/test-app.ts';

let backend: BackendProcess;
let app: TestApp;
let agentId: string;

beforeAll(async () => void (backend = await BackendProcess.open()));
afterAll(() => backend.close());
beforeEach(async () => {
  app = TestApp.start(backend);
  agentId = await app.signIn('+911000000003');
});

const readOrder = async (id: string) => (await backend.list('orders'))[id]!;

/** Assigns an order whose address has no coordinates to the agent. */
async function assign(orderId: number, street: string) {
  const address = {
    address: street,
    city: '',
    state: '',
    pincode: '',
    lat: null,
    lng: null,
  } as Order['address'];
  await backend.put(`orders/o${orderId}`, {
    ...{ orderId, status: 'Confirmed', userId: 'someone', payment: {}, createdAt: new Date() },
    products: [{ productId: 'bread', name: 'Bread', quantity: 1, price: 40 }],
    ...{ address, deliveryAgentId: agentId, deliveryStatus: 'notStarted' },
  });
  return address;
}

it("lists all of an agent's open orders, and the closed ones page by page", async () => {
  TestBed.inject(ConfigService).environment = { ...builtInEnvironment, scrollLimit: 2 };
  const put = (orderId: number, status: Order['status']) =>
    backend.put(`orders/o${orderId}`, {
      ...{ orderId, status, userId: 'someone', products: [], payment: {}, address: {} },
      ...{
        createdAt: new Date(2026, 0, 1, 0, 0, orderId),
        deliveryAgentId: agentId,
        deliveryStatus: 'notStarted',
      },
    });
  for (const orderId of [911, 912, 913]) await put(orderId, 'Confirmed');
  for (const orderId of [921, 922, 923]) await put(orderId, 'Delivered');
  const list = 'delivery:publishAllOrdersOfDeliveryAgent';
  const numbers = ([orders]: [readonly Order[]]) => orders.map(({ orderId }) => orderId).join(' ');

  expect(numbers(await app.request(list, 'delivery:getAllOrdersOfDeliveryAgent'))).toBe(
    '913 912 911 923 922',
  );
  expect(numbers(await app.request(list, 'delivery:loadMoreOrdersOfDeliveryAgent'))).toBe(
    '913 912 911 923 922 921',
  );
  await app.request('delivery:noMoreOrdersOfDeliveryAgent', 'delivery:loadMoreOrdersOfDeliveryAgent');
  const assigned = app.next(list);
  await put(914, 'Confirmed');
  expect(numbers(await assigned)).toBe('914 913 912 911 923 922 921');
});

it('geocodes an address without coordinates, starts the delivery and follows the position', async () => {
  const address = await assign(901, '12, Princess Street');
  const [, destination] = await app.request(
    'delivery:startDeliverySuccess',
    'delivery:startDelivery',
    901,
    address,
  );
  expect(destination.lat).toBeCloseTo(10, 0);
  expect(await readOrder('o901')).toMatchObject({
    status: 'Dispatched',
    deliveryStatus: 'inProgress',
    deliveryLatLng: destination,
  });

  const published = 'delivery:publishLatestLatLngOfDeliveryAgent';
  const missing = 'delivery:noLatLngOfDeliveryAgent';
  expect(await app.request(missing, 'delivery:getLatestLatLngOfDeliveryAgent', agentId)).toEqual(['waiting']);
  expect(await app.request(published, 'delivery:updateLatLongOfDeliveryAgent', 9.9, 76.3)).toEqual([
    ...[9.9, 76.3],
    expect.any(Date),
  ]);
  const ended = app.next(missing);
  await app.request('delivery:finishedNavigationSuccess', 'delivery:updateDeliveryStatus', 901, 'delivered');
  expect(await readOrder('o901')).toMatchObject({ status: 'Delivered', deliveryStatus: 'delivered' });
  expect(await ended).toEqual(['ended']);
});

it('reports a conflict when the order was cancelled or given to another agent', async () => {
  vi.spyOn(TestBed.inject(ErrorLog), 'log').mockReturnValue();
  await assign(903, '12, Princess Street');
  const change = async (fields: Partial<Order>) =>
    backend.put('orders/o903', { ...(await readOrder('o903')), ...fields });

  await change({ status: 'Cancelled', payment: { completed: false, mode: 'cash', details: null } });
  const [, cashCode] = await app.request('requestFailed', 'order:updatePaymentComplete', 903);
  await change({ status: 'Dispatched', deliveryAgentId: 'someone' });
  const [, finishCode] = await app.request(
    'requestFailed',
    'delivery:updateDeliveryStatus',
    903,
    'delivered',
  );
  expect([cashCode, finishCode].map(isOrderConflict)).toEqual([true, true]);
});

it('leaves the order as it is when the address is unknown', async () => {
  const address = await assign(902, 'Nowhere Lane');
  const [message] = await app.request(
    'delivery:startDeliveryUnsuccessful',
    'delivery:startDelivery',
    902,
    address,
  );
  expect(message).toBe(TestBed.inject(LabelService).labels.DELIVERY_SERVICE.delivery_address_not_existed);
  expect(await readOrder('o902')).toMatchObject({ status: 'Confirmed', deliveryStatus: 'notStarted' });
});
