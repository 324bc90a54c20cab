import { getDebugNode, type Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { Documents } from '#app/platform/cloud/documents';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { AdminSettingsService } from '#app/services/admin-settings/admin-settings.service';
import { OrderExtras } from '#app/services/order/order-extras';
import { Reorder } from '#app/services/cart/reorder';
import { openScreen } from '../../testing/open-screen.ts';
import UserOrderDetailsPage from './user-order-details.page.ts';

const tea = { name: 'Tea', productId: 'tea', price: 90, quantity: 1 };
const order = (fields: object) =>
  ({
    ...{
      id: 'o1',
      orderId: 57,
      createdAt: new Date(),
      status: 'Pending',
      products: [tea],
      payment: { completed: false },
    },
    ...{ address: { name: 'Asha' }, storePickupObj: {}, deliveryGstObj: { total: 0 } },
    ...{ totalMrp: 90, defaultGst: 0, totalAmountToPaid: 90 },
    ...fields,
  }) as unknown as WithId<Order>;

const open = (providers: Provider[] = [], productRatings = true, userSubRole = '') =>
  openScreen(UserOrderDetailsPage, {
    environment: { productRatings, resellingFeature: true },
    stored: { userSubRole },
    state: { orderId: 57 },
    providers: [
      ...providers,
      {
        provide: AdminSettingsService,
        useValue: { getStoreInfo: async () => ({ cancelTimeForUser: '30:00' }) },
      },
      { provide: OrderExtras, useValue: { hasAutomaticInvoices: async () => true } },
    ],
  });

const ACTIONS = [
  'cancel_order',
  'do_payment',
  'retry_payment',
  'generating',
  'write_review_btn',
  'rate_product',
  'reorder',
];
const paid = { completed: true, mode: 'paytm' };
const membership = { products: [{ name: 'Gold', price: 90, quantity: 1, orderType: 'membership' }] };
const failed = { autoConfirmOrder: true, payment: { completed: false, status: 'failed' } };

it.each<[what: string, fields: object, actions: string[]]>([
  ['awaits confirmation', {}, ['cancel_order', 'reorder']],
  ['is past its cancellation window', { createdAt: new Date(0) }, ['reorder']],
  ['is confirmed and unpaid', { status: 'Confirmed' }, ['cancel_order', 'do_payment', 'reorder']],
  ['is confirmed and paid', { status: 'Confirmed', payment: paid }, ['generating', 'reorder']],
  ['has a reported payment', { status: 'Confirmed', claim: { amount: 90 } }, ['reorder']],
  ['is dispatched and unpaid', { status: 'Dispatched' }, ['do_payment', 'reorder']],
  ['has a failed payment', failed, ['cancel_order', 'retry_payment', 'reorder']],
  ['was cancelled after a failed payment', { ...failed, status: 'Cancelled' }, ['reorder']],
  [
    'is delivered',
    { status: 'Delivered', payment: paid },
    ['generating', 'write_review_btn', 'rate_product', 'reorder'],
  ],
  [
    'is delivered after a failed payment',
    { status: 'Delivered', payment: failed.payment },
    ['retry_payment', 'write_review_btn', 'rate_product', 'reorder'],
  ],
  ['is a quotation', { orderType: 'quotation', status: 'Confirmed' }, ['reorder']],
  ['is a subscription delivery', { orderType: 'subscription' }, []],
  ['holds only a membership', membership, ['cancel_order']],
  ['is a completed membership', { ...membership, status: 'Delivered', payment: paid }, ['generating']],
])('offers the right actions for an order that %s', async (_, fields, actions) => {
  const screen = await open();
  await screen.emit('user:publishOrderDetailsWithOrderId', [order(fields)]);
  expect(ACTIONS.filter(action => screen.page.textContent.includes(`USER_ORDER_DETAILS.${action}`))).toEqual(
    actions,
  );
});

it.each([
  ['opens the cart with the products of the order', false, 1],
  ['stays on the page to which the customer has gone meanwhile', true, 0],
])('%s', async (_, hasLeft, openedCarts) => {
  let finish!: (isAdded: boolean) => void;
  const addToCart = () => new Promise<boolean>(resolve => (finish = resolve));
  const { emit, navigateForward, page, settled } = await open([
    { provide: Reorder, useValue: { addToCart } },
  ]);
  await emit('user:publishOrderDetailsWithOrderId', [order({})]);
  const button = [...page.querySelectorAll('ion-button')].find(({ textContent }) =>
    textContent?.includes('reorder'),
  )!;
  button.click();
  await settled();
  expect(button.querySelector('ion-spinner')).not.toBeNull();
  if (hasLeft) (getDebugNode(page)!.componentInstance as UserOrderDetailsPage).ionViewWillLeave();
  finish(true);
  await settled();
  expect(navigateForward).toHaveBeenCalledTimes(openedCarts);
});

it('offers to cancel a new order on a phone whose clock is an hour ahead', async () => {
  const screen = await open();
  const placedAt = new Date(Date.now() - 60 * 60_000);
  await screen.emit('user:publishOrderDetailsWithOrderId', [order({ createdAt: placedAt })]);
  expect(screen.page.textContent).not.toContain('cancel_order');
  TestBed.inject(ServerClock).synchronize(placedAt.getTime());
  await screen.settled();
  expect(screen.page.textContent).toContain('cancel_order');
});

it.each([
  ['no agent has yet', { status: 'Confirmed' }, 'USER_ORDER_DETAILS.delivery_not_started'],
  ['is on its way', { status: 'Dispatched', deliveryStatus: 'inProgress' }, undefined],
  ['has arrived', { status: 'Delivered', deliveryStatus: 'delivered' }, 'SHARED.delivered'],
  ['is collected at the store', { status: 'Confirmed', storePickupObj: { charges: 0 } }, undefined],
  ['holds only a membership', { status: 'Confirmed', ...membership }, undefined],
])(
  'shows with a payment screenshot how far the delivery of an order is that %s',
  async (_, fields, label) => {
    const payment = { completed: true, mode: 'upiManual', screenshot: '/files/proof.png' };
    const { emit, find } = await open();
    await emit('user:publishOrderDetailsWithOrderId', [order({ payment, ...fields })]);
    const text = find('app-order-payment-info')!.textContent!;
    expect(text).toContain('uploaded_payment_ss');
    expect(/[A-Z_]+\.(?:delivery_not_started|delivered)/.exec(text)?.[0]).toBe(label);
  },
);

it('asks for the review of an order, but not of its products, in a shop without product ratings', async () => {
  const screen = await open([], false);
  await screen.emit('user:publishOrderDetailsWithOrderId', [order({ status: 'Delivered', payment: paid })]);
  expect(screen.page.textContent).toContain('write_review_btn');
  expect(screen.page.textContent).not.toContain('rate_product');
});

it('lets a reseller record the resale of a quotation only once it has a price', async () => {
  const screen = await open([], true, 'reseller');
  for (const totalAmountToPaid of [0, 4200]) {
    const quotation = order({ orderType: 'quotation', totalAmountToPaid });
    await screen.emit('user:publishOrderDetailsWithOrderId', [quotation]);
    expect(screen.page.textContent.includes('reselling_details')).toBe(totalAmountToPaid > 0);
  }
});

it('ignores another order, and says when its own does not exist', async () => {
  const screen = await open();
  await screen.emit('user:publishOrderDetailsWithOrderId', [order({ orderId: 58 })]);
  expect(screen.find('app-order-items')).toBeNull();
  await screen.emit('user:publishOrderDetailsWithOrderId', []);
  expect(screen.page.textContent).toContain('not_found');
});

it('follows the order and its payment while the page is shown', async () => {
  const stop = vi.fn();
  const watch = vi.fn((..._: Parameters<Documents['watch']>) => ({ stop }));
  const documents = { watch, list: () => new Promise(() => {}) };
  const { page, settled } = await open([{ provide: Documents, useValue: documents }]);
  page.dispatchEvent(new Event('ionViewWillEnter'));
  const callOf = (collection: string) => watch.mock.calls.find(([watched]) => watched === collection)!;
  const [, query, update] = callOf('orders');
  expect(query).toEqual({ where: [['orderId', '==', 57]] });
  for (const [status, action] of [
    ['Pending', 'cancel_order'],
    ['Confirmed', 'do_payment'],
  ]) {
    update([{ ...order({ status }) }]);
    await settled();
    expect(page.textContent).toContain(`USER_ORDER_DETAILS.${action}`);
  }
  const [, , updateAttempts] = callOf('paymentAttempts');
  for (const [id, isShown] of [
    ['o2', false],
    ['o1', true],
  ] as const) {
    updateAttempts([{ id: 'attempt', purpose: { type: 'order', id } }]);
    await settled();
    expect(page.textContent.includes('PAYMENT.not_confirmed_yet')).toBe(isShown);
  }
  page.dispatchEvent(new Event('ionViewWillLeave'));
  expect(stop).toHaveBeenCalledTimes(2);
});
