import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { showLabelParameters } from '#app/platform/labels/testing/show-label-parameters';
import { openScreen } from '../../testing/open-screen.ts';
import UserOrderHistoryPage from './user-order-history.page.ts';

showLabelParameters();

const lines = [{ name: 'Eggs' }, { name: 'Oil' }, { name: 'Tea' }];
const order = (fields: object) =>
  ({
    ...{
      id: 'o1',
      orderId: 57,
      createdAt: new Date(2026, 11, 21),
      status: 'Confirmed',
      totalAmountToPaid: 90,
      payment: { completed: false },
    },
    products: lines,
    ...fields,
  }) as unknown as WithId<Order>;

const open = () => openScreen(UserOrderHistoryPage);
const text = (page: HTMLElement) => page.textContent.replaceAll(/\s+/g, ' ');

it('shows an empty state, then the orders as they arrive', async () => {
  const screen = await open();
  expect(screen.published).toHaveBeenCalledWith('user:getAllOrdersOfUser');
  await screen.emit('user:noOrderHistoryOfUser');
  expect(text(screen.page)).toContain('no_orders');
  await screen.emit('user:publishAllOrdersOfUser', [
    order({}),
    order({ id: 'o2', orderId: 56, products: [] }),
  ]);
  expect(text(screen.page)).toContain('ORD57');
  expect(text(screen.page)).toContain('21 Dec 2026');
  expect(text(screen.page)).toContain('EggsUSER_ORDER_HISTORY.more 2');
  expect(screen.page.querySelectorAll('app-order-card')).toHaveLength(2);
});

it.each<[what: string, fields: object, shown: string[], hidden: string[]]>([
  ['a quotation without a price', { totalAmountToPaid: 0 }, ['SHARED.confirmed'], ['₹', 'track_order']],
  ['a failed payment', { payment: { status: 'failed' } }, ['SHARED.confirmed', 'payment_failed'], []],
  ['a subscription', { orderType: 'subscription', products: [lines[0]] }, ['subscription'], ['more']],
  [
    'an order in transit',
    { deliveryStatus: 'inProgress', status: 'Dispatched' },
    ['view_order', 'track_order'],
    [],
  ],
  [
    'a delivered order',
    { deliveryStatus: 'inProgress', status: 'Delivered' },
    ['view_order'],
    ['track_order'],
  ],
])('shows %s', async (_, fields, shown, hidden) => {
  const screen = await open();
  await screen.emit('user:publishAllOrdersOfUser', [order(fields)]);
  for (const word of shown) expect(text(screen.page)).toContain(word);
  for (const word of hidden) expect(text(screen.page)).not.toContain(word);
});

it('navigates to the delivery tracking map and to the order details', async () => {
  const screen = await open();
  const deliveryLatLng = { lat: 9.9, lng: 76.2 };
  const fields = { deliveryStatus: 'inProgress', deliveryAgentId: 'dev', deliveryLatLng };
  await screen.emit('user:publishAllOrdersOfUser', [order(fields)]);
  await screen.press('ion-button:first-of-type');
  expect(screen.navigateForward).toHaveBeenLastCalledWith('location-map', {
    state: { orderId: 57, agentId: 'dev', routeFromUserSide: true, deliveryLatLng },
  });
  await screen.press('ion-button:last-of-type');
  expect(screen.navigateForward).toHaveBeenLastCalledWith('user-order-details', { state: { orderId: 57 } });
});
