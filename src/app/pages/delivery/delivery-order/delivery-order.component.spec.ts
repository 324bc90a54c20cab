import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import type { LatLng } from '#domain/places/geocoding';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { CurrentUser } from '#app/services/user/current-user';
import { openScreen } from '../../testing/open-screen.ts';
import { DeliveryOrderComponent } from './delivery-order.component.ts';

const destination = { lat: 9.96, lng: 76.24 };
const order = {
  ...{ id: 'o1', orderId: 57, createdAt: new Date(0), status: 'Confirmed', products: [{ name: 'Eggs' }] },
  ...{ payment: {}, address: { address: '12, Princess Street' } },
  ...{ deliveryAgentId: 'rahul', deliveryStatus: 'notStarted' },
};

const cashOfSubscription = {
  ...{ products: [{ name: 'Milk', orderType: 'subscription' }], ledger: { transferred: {} } },
  ...{ payment: { mode: 'cash', completed: false }, totalAmountToPaid: 500 },
} as unknown as Partial<Order>;

async function open(fields: Partial<Order> = {}, deliveryFeature = true) {
  const screen = await openScreen(DeliveryOrderComponent, {
    environment: { deliveryFeature },
    inputs: { order: { ...order, ...fields } },
    providers: [
      { provide: CurrentUser, useValue: { uid: 'rahul' } },
      { provide: ShopConnections, useValue: { load: async () => {}, hasGeocoder: () => true } },
      // It would connect to a server that does not exist.
      { provide: DeliveryService, useValue: {} },
    ],
  });
  vi.spyOn(TestBed.inject(Dialogs), 'presentAlertConfirm').mockResolvedValue(true);
  return screen;
}

it.each<[what: string, fields: Partial<Order>, deliveryFeature: boolean, buttons: string[]]>([
  ['a new assignment', {}, true, ['reject', 'view', 'start']],
  ['a new assignment without navigation', {}, false, ['reject', 'view']],
  ['a started delivery', { status: 'Dispatched', deliveryStatus: 'inProgress' }, true, ['view', 'continue']],
  ['a delivery cancelled on the way', { status: 'Cancelled', deliveryStatus: 'inProgress' }, true, ['view']],
  ['a returned order that was never started', { status: 'Returned' }, true, ['view']],
  ['cash to collect for a subscription', cashOfSubscription, true, ['reject', 'view']],
  ['a rejected assignment', { deliveryStatus: 'rejected' }, true, ['view']],
  ["another agent's order", { deliveryAgentId: 'dev' }, true, ['view']],
])('offers the possible actions for %s', async (_, fields, deliveryFeature, buttons) => {
  const { page } = await open(fields, deliveryFeature);
  expect([...page.querySelectorAll('ion-button')].map(({ classList }) => classList[0])).toEqual(buttons);
});

const started = expect.objectContaining({ orderId: 57 }) as Order;

it('starts once after a double tap, and opens the navigation when the server has confirmed', async () => {
  const screen = await open();
  let confirm!: (point: LatLng) => void;
  screen.answer('delivery:startDelivery', () => new Promise(resolve => (confirm = resolve)));
  await Promise.all([screen.press('.start'), screen.press('.start')]);
  expect(screen.published.mock.calls).toEqual([['delivery:startDelivery', 57, order.address]]);
  expect(screen.navigateForward).not.toHaveBeenCalled();
  confirm(destination);
  await screen.settled();
  expect(screen.navigateForward.mock.calls).toEqual([
    ['delivery-navigation', { state: { deliveryLatLng: destination, orderId: 57, order: started } }],
  ]);
});

it.each<[message: string, error: Error, reason?: string]>([
  ['Unknown address', new Error('ZERO_RESULTS'), 'Unknown address'],
  ['ORDER_DETAILS.status_conflict_msg', new ApiError('conflict')],
  ['ORDER_DETAILS.status_conflict_msg', new ApiError('not-found')],
  ['ORDER_DETAILS.items_sold_out_msg', new ApiError('invalid', 'not-enough-left')],
  ['some_issue_msg', new ApiError('unavailable')],
])('explains a failed start with "%s"', async (message, error, reason) => {
  const screen = await open();
  screen.answer('delivery:startDelivery', () => {
    if (reason) void screen.emit('delivery:startDeliveryUnsuccessful', reason);
    throw error;
  });
  await screen.press('.start');
  expect(screen.notified.mock.calls).toEqual([[message]]);
  expect(screen.navigateForward).not.toHaveBeenCalled();
});

it.each([
  ['goes straight to the stored destination', destination, 0],
  ['looks up a missing destination', undefined, 1],
])('continuing a delivery %s', async (_, deliveryLatLng, requestCount) => {
  const screen = await open({ status: 'Dispatched', deliveryStatus: 'inProgress', deliveryLatLng });
  screen.answer('delivery:startDelivery', () => destination);
  await screen.press('.continue');
  expect(screen.published).toHaveBeenCalledTimes(requestCount);
  expect(screen.navigateForward).toHaveBeenCalledWith('delivery-navigation', {
    state: { deliveryLatLng: destination, orderId: 57, order: started },
  });
});
