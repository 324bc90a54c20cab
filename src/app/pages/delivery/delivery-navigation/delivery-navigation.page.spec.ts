import { TestBed } from '@angular/core/testing';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { Connectivity } from '#app/platform/cloud/connectivity';
import { Documents } from '#app/platform/cloud/documents';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { ShopConnections } from '#app/services/shared/shop-connections';
import { CurrentUser } from '#app/services/user/current-user';
import { openScreen } from '../../testing/open-screen.ts';
import DeliveryNavigationPage from './delivery-navigation.page.ts';

const order = {
  ...{ id: 'o1', orderId: 57, status: 'Dispatched', totalAmountToPaid: 500, products: [] },
  ...{ deliveryAgentId: 'rahul', deliveryStatus: 'inProgress', payment: { completed: false, mode: 'cash' } },
} as unknown as WithId<Order>;

async function open(state: object = { orderId: 57, order }) {
  let publish!: (rows: readonly WithId<Order>[]) => void;
  const watch = (_: string, __: object, onUpdate: typeof publish) => {
    publish = onUpdate;
    return { stop: () => {} };
  };
  const screen = await openScreen(DeliveryNavigationPage, {
    state,
    providers: [
      { provide: CurrentUser, useValue: { uid: 'rahul' } },
      { provide: DeliveryService, useValue: {} },
      { provide: Documents, useValue: { watch } },
      { provide: ShopConnections, useValue: { load: async () => {}, hasMap: () => false } },
    ],
  });
  const dialogs = TestBed.inject(Dialogs);
  vi.spyOn(dialogs, 'presentAlertConfirm').mockResolvedValue(true);
  vi.spyOn(dialogs, 'presentFinalResult').mockImplementation(message => screen.notified(message));
  screen.page.dispatchEvent(new Event('ionViewWillEnter'));
  const change = async (fields: Partial<Order> = {}) => {
    publish([{ ...order, ...fields }]);
    await screen.settled();
  };
  return { ...screen, change, question: () => vi.mocked(dialogs.presentAlertConfirm).mock.lastCall?.[0] };
}

it.each<[what: string, fields: Partial<Order>, message: string]>([
  ['is cancelled', { status: 'Cancelled' }, 'order_is_cancelled'],
  [
    'is given to another agent',
    { deliveryAgentId: 'dev', deliveryStatus: 'notStarted' },
    'status_conflict_msg',
  ],
])('tells the agent on the way that the order %s', async (_, fields, message) => {
  const { change, navigateRoot, notified } = await open();
  await change();
  expect(notified).not.toHaveBeenCalled();
  await change(fields);
  await change(fields);
  expect(notified.mock.calls).toEqual([[message]]);
  expect(navigateRoot).toHaveBeenCalledOnce();
});

const claim = { mode: 'upiManual', amount: 300, walletAmount: 0, cashbackAmount: 0 } as const;

it.each([
  ['cash', false, {}, /^payment_unpaid_cash: .*500/],
  [null, false, {}, /^payment_unpaid: .*500/],
  ['cash', false, { claim }, /^payment_unpaid_cash: .*500.*\n.*payment_claimed/],
  ['cash', true, {}, /^$/],
] as const)(
  'tells the agent what is not paid yet (mode: %s, paid: %s, %j)',
  async (mode, completed, claimed, text) => {
    const { change, find } = await open();
    await change({ payment: { mode, completed, details: null }, ...claimed });
    expect(find('.unpaid')?.textContent ?? '').toMatch(text);
  },
);

it.each([
  ['the amount that the order list has shown', { orderId: 57, order }, /payment_unpaid_cash: .*500/],
  ['that the payment is not known', { orderId: 57 }, /payment_unknown/],
])('asks with %s before the order has loaded', async (_, state, text) => {
  const { press, question } = await open(state);
  await press('ion-footer ion-button');
  expect(question()).toMatch(text);
});

it('reports a finished delivery once, and stays for another attempt without a connection', async () => {
  const { answer, change, notified, press } = await open();
  TestBed.inject(Connectivity).isOffline.set(true);
  let error: ApiError | undefined = new ApiError('unavailable');
  answer('delivery:updateDeliveryStatus', async () => {
    if (error) throw error;
    await change({ status: 'Delivered', deliveryStatus: 'delivered' });
  });
  await press('ion-footer ion-button');
  error = undefined;
  await press('ion-footer ion-button');
  await vi.waitFor(() => expect(notified.mock.calls).toEqual([['offline'], ['order_updated_as_delivered']]));
});

it('reports a delivery as finished that the server recorded although its answer was lost', async () => {
  const { answer, change, navigateRoot, notified, press } = await open();
  answer('delivery:updateDeliveryStatus', () => Promise.reject(new ApiError('unavailable')));
  await press('ion-footer ion-button');
  await vi.waitFor(() => expect(notified).toHaveBeenCalledOnce());
  await change({ status: 'Delivered', deliveryStatus: 'delivered' });
  expect(notified.mock.calls.slice(1)).toEqual([['order_updated_as_delivered']]);
  expect(navigateRoot).toHaveBeenCalledOnce();
});
