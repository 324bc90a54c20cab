import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { CurrentUser } from '#app/services/user/current-user';
import { openScreen } from '../../testing/open-screen.ts';
import DeliveryOrderDetailsPage from './delivery-order-details.page.ts';

const order = {
  ...{ id: 'o1', orderId: 57, createdAt: new Date(0), status: 'Confirmed', totalAmountToPaid: 500 },
  ...{ address: { name: 'Asha' }, payment: { completed: false, mode: 'cash', details: null } },
  ...{ deliveryAgentId: 'rahul', deliveryStatus: 'notStarted' },
  ...{ totalMrp: 500, defaultGst: 0, deliveryGstObj: { total: 0 }, storePickupObj: {} },
  products: ['Eggs', 'Tea'].map(name => ({ name, quantity: 2, price: 125 })),
} as unknown as WithId<Order>;

async function open(fields: Partial<Order> | undefined, deliveryFeature = true) {
  const screen = await openScreen(DeliveryOrderDetailsPage, {
    environment: { deliveryFeature },
    state: { orderId: 57 },
    providers: [
      { provide: CurrentUser, useValue: { uid: 'rahul' } },
      { provide: ShopConnections, useValue: { load: async () => {}, hasGeocoder: () => true } },
      // It would connect to a server that does not exist.
      { provide: DeliveryService, useValue: {} },
    ],
  });
  await screen.emit('user:publishOrderDetailsWithOrderId', fields ? [{ ...order, ...fields }] : []);
  return screen;
}

const started = { status: 'Dispatched', deliveryStatus: 'inProgress' } as const;

it.each<
  [
    what: string,
    fields: Partial<Order>,
    deliveryFeature: boolean,
    step: string | undefined,
    canCollect: boolean,
  ]
>([
  ['a new assignment', {}, true, 'DELIVERY_ORDER_DETAILS.start_navigation', true],
  ['a started delivery', started, true, 'DELIVERY_ORDER_DETAILS.continue_navigation', true],
  ['a delivered order that is unpaid', { status: 'Delivered' }, true, undefined, true],
  ['a cancelled order', { status: 'Cancelled' }, true, undefined, false],
  ['an unconfirmed order without navigation', { status: 'Pending' }, false, undefined, false],
  ['a rejected assignment without navigation', { deliveryStatus: 'rejected' }, false, undefined, false],
  ["another agent's order", { deliveryAgentId: 'dev' }, true, undefined, false],
])('offers the next step and the cash for %s', async (_, fields, deliveryFeature, step, canCollect) => {
  const { page } = await open(fields, deliveryFeature);
  expect(page.querySelector('ion-footer')?.textContent.trim()).toBe(step);
  expect(!!page.querySelector('.collect')).toBe(canCollect);
});

it('lists a line without available items only as unavailable', async () => {
  const { find } = await open({ unavailable: { 0: 2, 1: 1 } });
  expect(find('app-order-items').textContent).not.toContain('Eggs');
  expect(find('app-order-items').textContent).toContain('Tea');
  expect(find('app-unavailable-items').textContent).toContain('Eggs');
});

it('shows the agent only final reports of vendors', async () => {
  const products = (['notSet', 'prepared'] as const).map((status, index) => ({
    ...order.products[index]!,
    vendorStatus: { id: status, status, unavailableQty: 1 },
  }));
  const vendors = products.map(({ vendorStatus: { id } }) => ({ id, vendor: { name: `Vendor ${id}` } }));
  const { find } = await open({ products, vendors: vendors as never });
  expect(find('app-order-items').textContent.match(/Vendor \w+/g)).toEqual(['Vendor prepared']);
});

it.each<[what: string, fields: Partial<Order>]>([
  ['reported a payment', { claim: { mode: 'upiManual', amount: 500, walletAmount: 0, cashbackAmount: 0 } }],
  ['returned an item', { status: 'Delivered', returned: { 0: 1 }, returnedPrice: 125 }],
])('asks for the cash before it records it for a customer who has %s', async (_, fields) => {
  const screen = await open(fields);
  const collect = vi.fn();
  screen.answer('order:updatePaymentComplete', collect);
  const dialogs = TestBed.inject(Dialogs);
  const ask = vi.spyOn(dialogs, 'presentAlertConfirm').mockResolvedValue(false);
  // While a real dialog opens, it blocks the taps of the next test.
  vi.spyOn(dialogs, 'presentFinalResult').mockResolvedValue();
  await screen.press('.collect');
  expect(ask).toHaveBeenCalledWith('DELIVERY_ORDER_DETAILS.has_received_cash');
  expect(collect).not.toHaveBeenCalled();
  ask.mockResolvedValue(true);
  await screen.press('.collect');
  expect(collect).toHaveBeenCalledOnce();
});

it('says that the customer has already paid when the cash is not accepted', async () => {
  const screen = await open({});
  screen.answer('order:updatePaymentComplete', () => {
    throw new ApiError('invalid', 'already-paid');
  });
  await screen.press('.collect');
  expect(screen.notified.mock.calls).toEqual([['ORDER_DETAILS.already_paid_msg']]);
});

it('says so when no order has the number', async () => {
  expect((await open(undefined)).page.textContent).toContain('USER_ORDER_DETAILS.not_found');
});
