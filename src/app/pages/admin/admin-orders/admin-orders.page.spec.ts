import { getDebugNode } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import { builtInEnvironment } from '#domain/config/environment';
import { slotsDocumentId } from '#domain/delivery/delivery-slots';
import type { Order } from '#domain/order/order';
import { PICK_DROP_ORDERS, type PickDropOrder } from '#domain/pick-drop/pick-drop-order';
import type { User } from '#domain/user/user';
import { openScreen } from '#app/pages/testing/open-screen';
import { Documents } from '#app/platform/cloud/documents';
import { UserService } from '#app/services/user/user.service';
import AdminOrdersPage from './admin-orders.page.ts';

const orderWith = (name: string) =>
  ({
    id: 'o1',
    orderId: 1,
    status: 'Pending',
    payment: {},
    products: [{ productId: name, name, quantity: 1 }],
  }) as unknown as WithId<Order>;

const watchWithoutParcels = (collection: string, _: object, onUpdate: (rows: readonly object[]) => void) => {
  if (collection === PICK_DROP_ORDERS) onUpdate([]);
  return { stop: () => undefined };
};

it('keeps showing the products to deliver until they have been read again on the next visit', async () => {
  const getProductsNeedToDeliverForAdmin = vi.fn().mockResolvedValueOnce([orderWith('Rice')]);
  const { page, settled } = await openScreen(AdminOrdersPage, {
    providers: [{ provide: UserService, useValue: { getProductsNeedToDeliverForAdmin } }],
  });
  const component = getDebugNode(page)!.componentInstance as AdminOrdersPage;
  component['tab'].set(2);
  await settled();
  expect(page.textContent).toContain('Rice');

  let resolve: (orders: WithId<Order>[]) => void = () => undefined;
  getProductsNeedToDeliverForAdmin.mockReturnValueOnce(new Promise(settle => (resolve = settle)));
  component.ionViewWillEnter();
  await vi.waitFor(() => expect(getProductsNeedToDeliverForAdmin).toHaveBeenCalledTimes(2));
  expect(page.textContent).toContain('Rice');
  resolve([orderWith('Lentils')]);
  await settled();
  expect(page.textContent).toContain('Lentils');
});

it('finds the products to deliver by the order number as it is shown, and names what was agreed', async () => {
  const orders = [orderWith('Rice'), { ...orderWith('Lentils'), orderId: 2, deliveryOption: 'Express' }];
  const { page, settled } = await openScreen(AdminOrdersPage, {
    environment: { orderIdPrefix: 'ORD' },
    providers: [{ provide: UserService, useValue: { getProductsNeedToDeliverForAdmin: async () => orders } }],
  });
  const component = getDebugNode(page)!.componentInstance as AdminOrdersPage;
  component['tab'].set(2);
  component['searchOrder'].set('ORD2');
  await settled();
  expect(page.textContent).toMatch(/Lentils.*Express/s);
  expect(page.textContent).not.toContain('Rice');
});

it('does not take the loaded matches for all of them when the search among all orders failed', async () => {
  const findOrders = vi
    .fn()
    .mockRejectedValueOnce(new ApiError('unavailable'))
    .mockResolvedValue([{ ...orderWith('Brown rice'), id: 'o2', createdAt: new Date() }]);
  const { page, emit, press, settled } = await openScreen(AdminOrdersPage, {
    providers: [
      { provide: UserService, useValue: { findOrders } },
      { provide: Documents, useValue: { watch: watchWithoutParcels } },
    ],
  });
  await emit('user:publishPendingOrdersForAdmin', [{ ...orderWith('Rice'), createdAt: new Date() }]);
  const component = getDebugNode(page)!.componentInstance as AdminOrdersPage;
  component['searchOrder'].set('rice');
  await vi.waitFor(() => expect(page.textContent).toContain('SHARED.retry'));
  expect(page.querySelectorAll('app-order-card')).toHaveLength(1);
  await press('app-loading-state ion-button');
  await vi.waitFor(() => expect(page.querySelectorAll('app-order-card')).toHaveLength(2));
  await settled();
  expect(page.textContent).not.toContain('SHARED.retry');
});

it('searches ten further pages if the server finds nothing, then asks, and says "nothing" only at the end', async () => {
  const numbered = { ...orderWith('Rice'), id: 'o99', createdAt: new Date() };
  const findOrders = async (text: string) => (text === '99' ? [numbered] : []);
  const { page, emit, press, published } = await openScreen(AdminOrdersPage, {
    providers: [
      { provide: UserService, useValue: { findOrders } },
      { provide: Documents, useValue: { watch: watchWithoutParcels } },
    ],
  });
  const orders = [{ ...orderWith('Rice'), createdAt: new Date() }];
  const countRequests = () =>
    published.mock.calls.filter(([topic]) => topic === 'user:loadMorePendingOrdersForAdmin').length;
  const loadPage = (name: string) => {
    orders.push({ ...orderWith(name), id: `o${orders.length + 1}`, createdAt: new Date() });
    return emit('user:publishPendingOrdersForAdmin', orders);
  };
  await emit('user:publishPendingOrdersForAdmin', orders);
  const component = getDebugNode(page)!.componentInstance as AdminOrdersPage;
  component['searchOrder'].set('99');
  await vi.waitFor(() => expect(page.textContent).toContain('search_earlier'));
  expect(countRequests()).toBe(0);
  component['searchOrder'].set('lentils');
  await vi.waitFor(() => expect(countRequests()).toBe(1));
  for (let answered = 0; answered < 10; answered++) await loadPage('Rice');
  await vi.waitFor(() => expect(page.textContent).toContain('search_earlier'));
  expect([countRequests(), page.textContent.includes('no_data_to_show')]).toEqual([10, false]);
  await press('app-admin-page ion-button[expand=block]');
  await loadPage('Lentils');
  expect(page.querySelectorAll('app-order-card')).toHaveLength(1);
  // Matches that fill the screen do not end the search.
  component['searchOrder'].set('rice');
  await vi.waitFor(() => expect(page.textContent).toContain('search_earlier'));
  const requests = countRequests();
  await press('app-admin-page ion-button[expand=block]');
  for (const further of [1, 2]) {
    await loadPage('Lentils');
    await vi.waitFor(() => expect(countRequests()).toBe(requests + further));
  }
  component['searchOrder'].set('millet');
  await emit('user:noMorePendingOrdersForAdmin');
  await vi.waitFor(() => expect(page.textContent).toContain('no_data_to_show'));
});

it('marks an order whose delivery day was closed as soon as it is listed', async () => {
  const scheduledDate = new Date(Date.now() + 2 * 86_400_000);
  const closedDay = {
    id: slotsDocumentId(scheduledDate, builtInEnvironment.timeZone),
    slots: [{ active: false }],
  };
  let publishDays!: (days: readonly object[]) => void;
  const watch = (collection: string, _: object, onUpdate: typeof publishDays) => {
    if (collection === 'features/delivery/manageSlots') publishDays = onUpdate;
    if (collection === PICK_DROP_ORDERS) onUpdate([]);
    return { stop: () => undefined };
  };
  const { emit, page } = await openScreen(AdminOrdersPage, {
    providers: [{ provide: Documents, useValue: { watch } }],
  });
  publishDays([closedDay]);
  await emit('user:publishPendingOrdersForAdmin', [
    { ...orderWith('Rice'), createdAt: new Date(), scheduledDate },
  ]);
  expect(page.textContent).toContain('planned_time_closed');
});

it('shows staff a parcel that was not picked up in time, and whom they can call', async () => {
  const stop = { address: 'Rose Street', lat: 0, lng: 0 };
  const job: WithId<PickDropOrder> = {
    ...{
      id: 'job',
      orderId: 7,
      user: { id: 'asha', name: 'Asha' },
      status: 'pending',
      createdAt: new Date(),
    },
    ...{ pickup: { ...stop, date: 'Sat, Dec 19, 2020', time: '07:30 PM' }, drop: stop },
    ...{ packageDetails: '', weight: 0, payment: { completed: true, mode: 'wallet', details: {} } },
    delivery: { cost: 80, agentId: 'dev' },
  };
  const inTime = { ...job, id: 'later', orderId: 8, pickup: { ...job.pickup, date: 'Sat, Dec 19, 2099' } };
  let answer!: () => void;
  let isRetry = false;
  const watch: Documents['watch'] = (collection, { orderBy }, onUpdate, onError) => {
    // Only the newest are sure to be within the limit of the query.
    if (collection === PICK_DROP_ORDERS && orderBy?.[1] === 'descending')
      answer = () => {
        if (!isRetry) onError?.(new ApiError('internal'));
        else onUpdate([job, inTime] as never);
        isRetry = true;
      };
    return { stop: () => undefined };
  };
  const { emit, page, press, settled } = await openScreen(AdminOrdersPage, {
    providers: [{ provide: Documents, useValue: { watch } }],
  });
  await emit('user:publishPendingOrdersForAdmin', [{ ...orderWith('Rice'), createdAt: new Date() }]);
  // The parcels would move it.
  expect(page.querySelector('app-order-card')).toBeNull();
  answer();
  await settled();
  expect(page.querySelector('app-order-card')).not.toBeNull();
  await press('app-waiting-parcels ion-button');
  expect(page.querySelector('app-waiting-parcels ion-spinner')).not.toBeNull();
  answer();
  await settled();
  await emit('user:publishAllDeliveryAgents', [
    { id: 'dev', name: 'Dev Nair', phoneNo: '+911' } as unknown as WithId<User>,
  ]);
  const cards = [...page.querySelectorAll('app-pick-drop-card')].map(({ textContent }) => textContent);
  expect(cards).toEqual([expect.stringMatching(/order_id 7.*planned_time_passed.*Asha.*Dev Nair.*\+911/s)]);
  expect(page.querySelector('app-order-card')).not.toBeNull();
});
