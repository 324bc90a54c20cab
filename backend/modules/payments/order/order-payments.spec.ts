import { randomUUID } from 'node:crypto';
import { afterEach, describe, expect, it, onTestFinished } from 'vitest';
import type { Order } from '#domain/order/order';
import { orderBalance, owedByHand, paymentSplit, type PaymentAnswer } from '#domain/order/order-balance';
import { gatewayNames } from '#domain/payment/gateways';
import { keptShares, usableShares } from '#domain/payment/wallet-shares';
import { addDays, shopDay } from '#domain/time/shop-day';
import type { Caller } from '#backend/engine/access/caller';
import { SANDBOX_SECRET } from '#backend/integrations/payments/sandbox/keys';
import { uploadRules } from '#backend/registry/uploads';
import { asCaller, callers, managerOf } from '#backend/testing/as-caller';
import { moveOrder } from '#backend/modules/orders/testing/move-order';
import { paymentProofPath } from '../payments.uploads.ts';
import { startPaymentShop } from '../testing/payment-shop.ts';

const shop = await startPaymentShop();
const { sandbox, store, merge, callAs } = shop;
const staff = { call: (name: string, request: object) => callAs(callers.admin, name, request) };
const CASH = 'payments-paymentWithCash';
const WALLET = 'payments-completePaymentWithWallet';
const MANUAL = 'payments-completeManualPayment';
const TEN_OFF = 'features/coupons/codes/ten-off';
const charge = (charge: number, type: string) => ({ charge, type, chargeName: 'Fee', maxCharge: 0 });

afterEach(shop.resetSettings);

/** An unpaid order of 119.99. */
async function placeOrder(balances = { balance: 100, cashback: 50 }) {
  const customer = await shop.addCustomer(balances);
  const id = await customer.placeOrder(await shop.addProduct());
  return { customer, id, order: () => shop.readOrder(id) };
}

it('splits an order between cashback, wallet, gateway and cash, and then takes only the rest', async () => {
  const surcharge = charge(2, 'percent');
  const limits = { active: true, minOrderAmnt: 500, maxWalletAmntPerOrder: 250 };
  await merge('payment/info', { codPercentage: 30 });
  await merge('payment/razorpay', { extraChargeRazorpay: surcharge });
  await merge('settings/wallet', limits);
  const { customer, id, order } = await placeOrder({ balance: 300, cashback: 400 });
  await merge(`orders/${id}`, { totalAmountToPaid: 1993.95, defaultGst: 247.61, delivery: 60 });
  const shares = usableShares(await order(), { balance: 300, cashback: 400 }, limits);

  const attempt = await customer.startOrderPayment('razorpay', id, { ...shares, isPartial: true, surcharge });
  expect(await sandbox.ledger.read(attempt)).toMatchObject({ amount: 101_076 });
  await sandbox.pay(attempt);
  await customer.check(attempt);
  const paid = await order();
  expect(paid).toMatchObject({
    status: 'Confirmed',
    walletAmount: 300,
    cashbackAmount: 250,
    partialPayment: {
      status: true,
      cod: 433.19,
      online: { amount: 1010.76, completed: true, mode: 'razorpay' },
    },
    extraChargeOnPayment: { name: 'Fee', charge: 27.68 },
    totalAmountToPaid: 2021.63,
    defaultGst: 248.93,
  });
  expect(paid.payment).toEqual({ completed: false, mode: 'cash', details: { amount: 460.87 } });
  expect(await customer.balances()).toEqual([0, 150]);

  const rest = await customer.startOrderPayment('paytm', id, shares);
  expect(await sandbox.ledger.read(rest)).toMatchObject({ amount: 46_087 });
  await sandbox.pay(rest);
  await customer.check(rest);
  expect(await order()).toMatchObject({
    payment: { completed: true, mode: 'paytm' },
    totalAmountToPaid: 2021.63,
    ledger: { paid: { wallet: 300, cashback: 250, online: 1471.63 } },
  });
  expect(await customer.balances()).toEqual([0, 150]);
});

it('charges whole yen, so that nothing is left to pay or to refund', async () => {
  await merge('settings/environment', { currencyCode: 'JPY' });
  onTestFinished(() => merge('settings/environment', { currencyCode: 'INR' }));
  const customer = await shop.addCustomer();
  const id = await customer.placeOrder(await shop.addProduct({ prodPrice: 198, gst: 8, gstExclusive: true }));
  const attempt = await customer.startOrderPayment('stripe', id);
  await sandbox.pay(attempt);
  await customer.check(attempt);
  await merge(`orders/${id}`, { status: 'Delivered' });
  const order = await shop.readOrder(id);
  expect(order).toMatchObject({ totalAmountToPaid: 214, ledger: { paid: { online: 214 } } });
  expect(orderBalance(order)).toMatchObject({ due: 0, refund: { balance: 0 } });
});

it.each([
  0.0101,
  0.5,
  119.99,
  1e9,
  1e17,
  1e20,
  Number.MAX_VALUE,
  Infinity,
  NaN,
  -100,
  -119.99,
  '1e20',
  [1e20],
  {},
  null,
])('never lets the submitted surcharge %j replace the price', async value => {
  const customer = await shop.addCustomer();
  const order = await customer.buildOrder(await shop.addProduct());
  const extraChargeOnPayment = { name: 'Fee', charge: value as number };
  const totalAmountToPaid = order.totalAmountToPaid + Number(value);
  const submitted = { ...order, extraChargeOnPayment, totalAmountToPaid };
  const placed = await customer.place(submitted).catch(() => undefined);
  if (!placed)
    return expect(await store.list('orders', { where: [['userId', '==', customer.uid]] })).toEqual([]);

  expect(placed).toMatchObject({ totalAmountToPaid: 119.99, status: 'Pending' });
  for (const total of [0, totalAmountToPaid, placed.totalAmountToPaid]) {
    const choices = { ...placed, walletAmount: 0, cashbackAmount: 0, totalAmountToPaid: total };
    await expect(customer.call('wallet-orderPaymentWithWallet', choices)).rejects.toThrow();
  }
});

it('credits no more for unavailable items than was paid', async () => {
  const { customer, id, order } = await placeOrder({ balance: 200, cashback: 0 });
  await customer.settle(WALLET, id, { walletAmount: 119.99 });
  const { orderId } = await order();
  await merge(`orders/${id}`, { totalAmountToPaid: 0, unavailablePrice: 500, unavailableRefund: 500 });
  await moveOrder(staff, { orderId }, 'Dispatched', 'Delivered');
  expect(await order()).toMatchObject({ status: 'Delivered', ledger: { refunded: { onDelivery: 119.99 } } });
  expect(await customer.balances()).toEqual([200, 0]);
});

it('creates a cash order once, and nothing if cash is not allowed', async () => {
  const surcharge = charge(10, 'flat');
  await merge('payment/info', { extraCharge: surcharge });
  const customer = await shop.addCustomer({ balance: 30, cashback: 0 });
  const submit = async (productId: string) => {
    const { order } = await shop.choose(await customer.buildOrder(productId), {
      walletAmount: 30,
      surcharge,
    });
    const id = randomUUID();
    return { id, send: () => customer.call('payments-ac_paymentWithCash', { ...order, id }) };
  };

  const barred = await submit(await shop.addProduct({ isCod: false }));
  await expect(barred.send()).rejects.toThrow('mode-not-offered');
  expect(await shop.readOrder(barred.id)).toBeUndefined();

  const { id, send } = await submit(await shop.addProduct());
  const success = { status: 'success', orderDocId: id };
  expect([await send(), await send()]).toEqual([success, success]);
  const order = await shop.readOrder(id);
  expect(order.status).toBe('Confirmed');
  expect(order.payment).toEqual({ completed: false, mode: 'cash', details: { amount: 99.99 } });
  expect(await customer.balances()).toEqual([0, 0]);
});

it.each([{ couponId: 5 }, { freeProductsAdded: 'all' }])(
  'rejects a new cash order with %o as invalid',
  async malformed => {
    const customer = await shop.addCustomer();
    const { order } = await shop.choose(await customer.buildOrder(await shop.addProduct()));
    await expect(
      customer.call('payments-ac_paymentWithCash', { ...order, id: randomUUID(), ...malformed }),
    ).rejects.toMatchObject({
      code: 'invalid',
      message: expect.stringContaining(Object.keys(malformed)[0]!),
    });
  },
);

it('moves only the difference when the customer changes how an order is paid', async () => {
  const { customer, id, order } = await placeOrder();
  const { orderId } = await order();
  for (const requestId of ['first', 'first', 'second'])
    await callAs(callers.admin, 'payments-sendPaymentRequest', { orderId, requestId });
  expect(await customer.notes('PaymentRequest')).toHaveLength(2);
  const { order: choices } = await shop.choose(await order(), { walletAmount: 100 });
  // The app repeats a request whose answer was lost.
  for (const request of [choices, choices])
    expect(await customer.call(CASH, request)).toEqual({ status: 'success' });
  expect([await customer.notes('PaymentRequest'), await customer.notes('PaymentMsg')]).toEqual([[], []]);

  const shares = { walletAmount: 69.99, cashbackAmount: 50 };
  await customer.settle(WALLET, id, shares);
  expect(await customer.settle('wallet-orderPaymentWithWallet', id, shares)).toEqual({ status: 'success' });
  expect(await customer.balances()).toEqual([30.01, 0]);
  expect((await order()).payment).toMatchObject({ completed: true, mode: 'wallet' });
  expect(await customer.notes('PaymentMsg')).toHaveLength(1);
});

it('keeps the wallet share of an order that has left the shop', async () => {
  const { customer, id, order } = await placeOrder();
  await customer.settle(CASH, id, { walletAmount: 100 });
  await merge('payment/info', { codPercentage: 90 });
  const startedEarlier = await customer.startOrderPayment('paytm', id, { isPartial: true });
  await merge('payment/info', { codPercentage: 100 });
  await merge(`orders/${id}`, { status: 'Dispatched' });

  await expect(customer.settle(CASH, id)).rejects.toThrow('order-changed');
  await sandbox.pay(startedEarlier);
  expect(await customer.check(startedEarlier)).toBe('failed');
  expect((await order()).payment.details).toEqual({ amount: 19.99 });
  expect(await customer.balances()).toEqual([0, 50]);

  // What a lowered total no longer needs is returned on delivery.
  await merge(`orders/${id}`, { totalAmountToPaid: 80 });
  await expect(customer.settle(WALLET, id, keptShares(await order()))).rejects.toThrow('not-payable');
  await merge(`orders/${id}`, { status: 'Delivered' });
  expect(await customer.balances()).toEqual([20, 50]);
});

it('does not return again what the delivery has refunded for unavailable items', async () => {
  const { customer, id, order } = await placeOrder();
  await customer.settle(CASH, id, { walletAmount: 100 });
  await merge(`orders/${id}`, { totalAmountToPaid: 80, unavailablePrice: 39.99 });
  await merge(`orders/${id}`, { status: 'Delivered' });
  expect(await customer.balances()).toEqual([20, 50]);
  await expect(customer.settle(WALLET, id, keptShares(await order()))).rejects.toThrow('not-payable');
  expect(await customer.balances()).toEqual([20, 50]);
});

it('stores a new delivery time if it is offered, and otherwise keeps the stored one', async () => {
  const slot = { start: '09:00 AM', end: '12:00 PM' };
  const deliveryDays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
  await merge('features/delivery', {
    isDeliverySchedule: true,
    maxDaysOfDelivery: 3,
    deliveryDays,
    timeSchedules: [slot],
  });
  const { customer, order } = await placeOrder();
  const today = shopDay(new Date(), 'Asia/Kolkata');
  const inDays = (days: number) => addDays(today, days, 'Asia/Kolkata');
  const payCash = async (scheduledDate: string) =>
    customer.call(CASH, { ...(await order()), scheduledDate, scheduledTime: scheduledDate && slot });
  await expect(payCash(String(inDays(9)))).rejects.toThrow('delivery-time-taken');
  await payCash(String(inDays(2)));
  await payCash('');
  expect(await order()).toMatchObject({ scheduledDate: inDays(2), scheduledTime: slot });

  // A failed payment has released the slot, and the day has passed since.
  const late = await placeOrder();
  const failed = { payment: { completed: false, mode: null, details: null, status: 'failed' } };
  await merge(`orders/${late.id}`, { ...failed, scheduledDate: inDays(-1), scheduledTime: slot });
  await expect(late.customer.settle(CASH, late.id)).rejects.toThrow('delivery-time-taken');
  await late.customer.call(CASH, { ...(await late.order()), scheduledDate: inDays(1), scheduledTime: slot });
  expect(await late.order()).toMatchObject({ status: 'Confirmed', scheduledDate: inDays(1) });

  // An order that is on its way keeps its time.
  await merge(`orders/${late.id}`, { status: 'Dispatched' });
  await late.customer.call(CASH, { ...(await late.order()), scheduledDate: inDays(2), scheduledTime: slot });
  expect(await late.order()).toMatchObject({ scheduledDate: inDays(1) });
});

it('sells the rest of an order whose free product ran out after a declined card', async () => {
  const [tea, cup] = [await shop.addProduct(), await shop.addProduct({ prodName: 'Cup' })];
  await shop.set('settings/freeProductsLimit', { active: true });
  const offer = { active: true, orderAmount: 10, perUser: 5, product: { id: cup, type: 'default' } };
  await shop.set(`settings/freeProductsLimit/limits/${cup}`, offer);
  const customer = await shop.addCustomer({ balance: 200, cashback: 0 });
  const fields = { autoConfirmOrder: true, freeProductsAdded: [cup] };
  const { id } = await customer.place(await customer.order({ items: [[tea, 1]], fields }));
  await merge(`orders/${id}`, { payment: { status: 'failed' } });
  expect(await shop.stockOf(cup)).toBe('1');
  await merge(`products/${cup}`, { productQty: '0' });

  const attempt = await customer.startOrderPayment('paytm', id);
  await sandbox.pay(attempt);
  expect(await customer.check(attempt)).toBe('success');
  expect(await shop.readOrder(id)).toMatchObject({ status: 'Confirmed', unavailable: { 1: 1 } });
  expect([await shop.stockOf(tea), await shop.stockOf(cup)]).toEqual(['0', '0']);
});

it.each<[string, name: string, sent: Partial<Order>, changes: Record<string, object>, error: string]>([
  ['more than the wallet balance', CASH, { walletAmount: 100.01 }, {}, 'order-changed'],
  ['more than the total', CASH, { walletAmount: 100, cashbackAmount: 50 }, {}, 'order-changed'],
  ['a negative share', CASH, { walletAmount: -5 }, {}, 'walletAmount'],
  [
    'cashback above the limit',
    CASH,
    { cashbackAmount: 11 },
    { 'settings/wallet': { maxWalletAmntPerOrder: 10 } },
    'order-changed',
  ],
  [
    'a surcharge that was not shown',
    CASH,
    {},
    { 'payment/info': { extraCharge: charge(5, 'flat') } },
    'order-changed',
  ],
  ['balances that do not cover the order', WALLET, { walletAmount: 100 }, {}, 'order-changed'],
  ['a cancelled order', CASH, {}, { order: { status: 'Cancelled' } }, 'not-payable'],
  ['an order that awaits confirmation', CASH, {}, { order: { autoConfirmOrder: false } }, 'not-payable'],
  [
    'a quotation without prices',
    WALLET,
    { totalAmountToPaid: 0 },
    { order: { orderType: 'quotation', totalAmountToPaid: 0 } },
    'not-payable',
  ],
  [
    'a quotation that was confirmed without prices',
    WALLET,
    { totalAmountToPaid: 0 },
    { order: { orderType: 'quotation', totalAmountToPaid: 0, status: 'Confirmed' } },
    'not-payable',
  ],
  ["another customer's order", CASH, {}, { order: { userId: 'ravi' } }, 'Order not found'],
])('rejects a payment with %s', async (_, name, sent, changes, error) => {
  const { customer, id, order } = await placeOrder();
  for (const [path, fields] of Object.entries(changes))
    await merge(path === 'order' ? `orders/${id}` : path, fields);
  await expect(customer.call(name, { ...(await order()), ...sent })).rejects.toThrow(error);
  expect(await customer.balances()).toEqual([100, 50]);
});

it.each<[string, changes: (id: string) => Record<string, object>, error: string | undefined]>([
  ['a price that has risen', id => ({ [`products/${id}`]: { prodPrice: 1199.9 } }), 'order-changed'],
  ['a price that has fallen', id => ({ [`products/${id}`]: { prodPrice: 100 } }), 'order-changed'],
  ['a product that is off sale', id => ({ [`products/${id}`]: { status: false } }), 'order-changed'],
  ['a coupon that was used up', () => ({ [TEN_OFF]: { qty: 1, usage: 2 } }), 'coupon-used-up'],
  [
    'a coupon that is now for others',
    () => ({ [TEN_OFF]: { specificUsers: { isAllowed: true, users: [] } } }),
    'coupon-not-valid',
  ],
  ['a coupon that is worth less', () => ({ [TEN_OFF]: { amount: 5 } }), 'coupon-not-valid'],
  ['a coupon that has expired', () => ({ [TEN_OFF]: { validUpto: '2020-01-01' } }), 'coupon-expired'],
  ['a shop that has closed', () => ({ 'settings/store': { shopInactive: true } }), 'shop-closed'],
  ['nothing changed, not even its only coupon', () => ({ [TEN_OFF]: { qty: 1, perUser: 1 } }), undefined],
])('compares a pending order with the shop when it is paid: %s', async (_, changes, error) => {
  onTestFinished(() => merge('settings/store', { shopInactive: false }));
  await shop.set(TEN_OFF, {
    ...{ name: 'TEN', type: 'flat', amount: 10, minOrderAmount: 0, perUser: 9, qty: 9, usage: 0 },
    ...{
      notApplicableProducts: [],
      validUpto: new Date(Date.now() + 1e9).toISOString(),
      createdAt: new Date(),
    },
  });
  const customer = await shop.addCustomer({ balance: 500, cashback: 0 });
  const place = async () => {
    const product = await shop.addProduct();
    const fields = { autoConfirmOrder: true };
    const { id } = await customer.place(
      await customer.order({ items: [[product, 1]], coupon: 'TEN', fields }),
    );
    return { id, product };
  };
  const [pending, confirmed] = [await place(), await place()];
  await merge(`orders/${confirmed.id}`, { status: 'Confirmed' });
  if (!error) await merge(`orders/${confirmed.id}`, { status: 'Cancelled' });
  for (const { product } of [pending, confirmed])
    for (const [path, fields] of Object.entries(changes(product))) await merge(path, fields);

  const pay = ({ id }: { id: string }) => customer.settle(WALLET, id, { walletAmount: 109.99 });
  if (!error) return expect(await pay(pending)).toEqual({ status: 'success' });
  await expect(pay(pending)).rejects.toThrow(error);
  await expect(customer.settle(CASH, pending.id)).rejects.toThrow(error);
  await expect(customer.startOrderPayment('paytm', pending.id)).rejects.toThrow(error);
  // The shop is bound to what staff have confirmed.
  expect(await pay(confirmed)).toEqual({ status: 'success' });
});

it('takes a new order under the former name of a pack, and the payment of an earlier one', async () => {
  const pack = { weight: '500g', price: 100, discountedPrice: 100, totalQuantity: '5' };
  const product = await shop.addProduct({ isPriceList: true, priceList: [pack] });
  const customer = await shop.addCustomer();
  const build = () =>
    customer.order({ items: [[product, 1, pack.weight]], fields: { autoConfirmOrder: true } });
  const [placed, draft] = [await build(), await build()];
  const { id } = await customer.place(placed);
  const priceList = [{ ...pack, weight: '500 g', formerNames: ['500g'] }];
  await merge(`products/${product}`, { priceList });

  expect((await customer.place(draft)).products[0]!.pack!.weight).toBe('500 g');
  expect(await customer.settle(CASH, id)).toEqual({ status: 'success' });
  expect((await shop.readOrder(id)).products[0]!.pack!.weight).toBe('500g');
});

it('does not count a wallet share that was only chosen as paid, however many orders choose it', async () => {
  const customer = await shop.addCustomer({ balance: 119.99, cashback: 0 });
  for (let count = 0; count < 3; count++) {
    const order = await customer.buildOrder(await shop.addProduct());
    const { id, orderId } = await customer.place({ ...order, walletAmount: 119.99, cashbackAmount: 0 });
    await customer.call('orders-setPaymentMode', { orderId, mode: 'paytm' });
    const placed = await shop.readOrder(id);
    expect(paymentSplit(placed)).toMatchObject({ wallet: 0, cashback: 0, online: 0, rest: 119.99 });
    expect(orderBalance(placed)).toMatchObject({ due: 119.99, refund: { balance: 0, byHand: 0 } });
    await callAs(callers.admin, 'orders-changeStatus', { orderId, status: 'Rejected' });
  }
  expect(await customer.balances()).toEqual([119.99, 0]);
});

it('starts no gateway payment with another amount, an inactive gateway or an unoffered split', async () => {
  const { customer, id, order } = await placeOrder();
  const purpose = { type: 'order', order: await order() } as const;
  await merge('payment/paypal', { active: false });
  await expect(customer.start({ gateway: 'razorpay', purpose, amount: 1 })).rejects.toThrow('order-changed');
  await expect(customer.startOrderPayment('paypal', id)).rejects.toThrow('mode-not-offered');
  await expect(customer.startOrderPayment('paytm', id, { isPartial: true })).rejects.toThrow(
    'mode-not-offered',
  );
  await expect(customer.startTopUp('paytm', 0)).rejects.toThrow('order-changed');
  expect(await order()).not.toHaveProperty('paymentAttemptId');
});

it.each([
  ['is switched off', 'payment/paypal', { active: false }, 'paypal'],
  ['has no secret', 'payment/razorpay/private/keys', { keySecret: '' }, 'razorpay'],
  ['has no public id', 'payment/stripe', { publishableKey: '' }, 'stripe'],
  ['has a live account in sandbox mode', 'payment/razorpay', { id: 'rzp_live_1' }, 'razorpay'],
  ['the environment excludes', 'settings/environment', { envPaytmActive: false }, 'paytm'],
  ["cannot charge in the shop's currency", 'settings/environment', { currencyCode: 'EUR' }, 'paytm'],
] as const)('does not offer a gateway that %s', async (_, path, fields, gateway) => {
  onTestFinished(() => merge('settings/environment', { envPaytmActive: true, currencyCode: 'INR' }));
  const { customer, id } = await placeOrder();
  await merge(path, fields);
  expect(await customer.call('payments-getOfferedGateways', undefined)).toEqual(
    gatewayNames.filter(name => name !== gateway),
  );
  await expect(customer.startOrderPayment(gateway, id)).rejects.toThrow('mode-not-offered');
});

it.each(gatewayNames)('keeps the %s secret from everyone but administrators', async gateway => {
  const { customer, id } = await placeOrder();
  const attempt = await customer.startOrderPayment(gateway, id);
  const visible = [
    await customer.read(`payment/${gateway}`),
    await customer.read(`paymentAttempts/${attempt}`),
  ];
  expect(JSON.stringify(visible)).not.toContain(SANDBOX_SECRET);
  const path = `payment/${gateway}/private/keys`;
  for (const caller of [
    callers.guest,
    callers.shopper,
    callers.agent,
    callers.vendor,
    managerOf('admin-orders'),
  ]) {
    await expect(asCaller(store, caller).read(path)).rejects.toMatchObject({ code: 'denied' });
    await expect(asCaller(store, caller).merge(path, { key: 'mine' })).rejects.toMatchObject({
      code: 'denied',
    });
  }
});

describe('a manual payment', () => {
  const screenshot = '/files/proof.jpg';
  const upi = { upiManual: { active: true, upiId: 'shop@upi' } };
  const custom = (fields = {}) => ({ custom: { active: true, name: 'Cheque', ...fields } });

  it.each([
    ['UPI with its proof', upi, { mode: 'upiManual', screenshot }, { screenshot }],
    [
      'an option that needs no proof',
      custom(),
      { mode: 'custom' },
      { optionName: 'Cheque', screenshot: '', textDetails: '' },
    ],
    ['UPI without proof', upi, { mode: 'upiManual' }, 'proof-missing'],
    [
      'an image from elsewhere',
      custom(),
      { mode: 'custom', screenshot: 'https://example.com/a.png' },
      'proof-missing',
    ],
    ['a missing text', custom({ textMandatory: true }), { mode: 'custom', screenshot }, 'proof-missing'],
    [
      'a missing image',
      custom({ imageMandatory: true }),
      { mode: 'custom', textDetails: '42' },
      'proof-missing',
    ],
    ['an option that the shop never had', upi, { mode: 'custom' }, 'mode-not-offered'],
    ['UPI in a shop without it', custom(), { mode: 'upiManual', screenshot }, 'mode-not-offered'],
  ])('handles %s', async (_, info, proof, expected) => {
    await merge('payment/info', info);
    const { customer, id, order } = await placeOrder();
    await shop.set(paymentProofPath(id), { url: screenshot });
    const send = async () =>
      customer.call(MANUAL, { order: { ...(await order()), walletAmount: 20 }, ...proof });
    if (typeof expected === 'string') return expect(send()).rejects.toThrow(expected);

    await send();
    await send();
    expect(await order()).toMatchObject({
      status: 'Confirmed',
      payment: { completed: false, mode: null },
      claim: { mode: proof.mode, ...expected },
    });
    expect(await customer.balances()).toEqual([80, 50]);
    // Nobody has verified the proof, so only the wallet share returns.
    await merge(`orders/${id}`, { status: 'Cancelled' });
    expect(await customer.balances()).toEqual([100, 50]);
  });

  /** Staff say whether the money that the customer claims to have sent has arrived. */
  const review = async (id: string, answered: PaymentAnswer = 'accepted') => {
    const { orderId, claim } = await shop.readOrder(id);
    const answer = { orderId, amount: claim?.amount, answer: answered };
    expect(await callAs(callers.admin, 'payments-reviewManualPayment', answer)).toEqual({ success: true });
  };

  it.each<[string, change: (product: string) => [path: string, fields: object], status: string]>([
    ['has sold the last unit', product => [`products/${product}`, { productQty: '0' }], 'Pending'],
    ['has raised the price', product => [`products/${product}`, { prodPrice: 500 }], 'Pending'],
    ['has withdrawn the option', () => ['payment/info', { upiManual: { active: false } }], 'Pending'],
    ['has cancelled the order', () => ['order', { status: 'Cancelled' }], 'Cancelled'],
    [
      'has confirmed another total',
      () => ['order', { status: 'Confirmed', totalAmountToPaid: 99.99 }],
      'Confirmed',
    ],
  ])('keeps the proof for staff to decide if the shop %s meanwhile', async (_, change, status) => {
    await merge('payment/info', upi);
    const customer = await shop.addCustomer({ balance: 100, cashback: 0 });
    const product = await shop.addProduct();
    const id = await customer.placeOrder(product);
    const { order } = await shop.choose(await shop.readOrder(id), { walletAmount: 20 });
    await merge(`orders/${id}`, { payment: { ...order.payment, status: 'failed' } });
    const [path, fields] = change(product);
    await merge(path === 'order' ? `orders/${id}` : path, fields);
    await shop.set(paymentProofPath(id), { url: screenshot });
    const send = () => customer.call(MANUAL, { order, mode: 'upiManual', screenshot });
    expect([await send(), await send()]).toEqual(Array(2).fill({ status: 'pending' }));
    const stored = await shop.readOrder(id);
    expect(stored).toMatchObject({ status, payment: { completed: false }, claim: { screenshot } });
    expect(await store.read(`chats/${customer.uid}`)).toMatchObject({
      lastMessage: 'Proof of payment sent',
      unreadMsgs: 2,
    });
    // Another proof replaces the first, and claims nothing more.
    await merge('payment/info', { custom: { active: false, name: 'Bank', imageMandatory: false } });
    await customer.call(MANUAL, { order, mode: 'custom', textDetails: 'x' });
    const { amount } = stored.claim!;
    expect((await shop.readOrder(id)).claim).toMatchObject({ textDetails: 'x', amount });
    expect(await customer.balances()).toEqual([100, 0]);
    await review(id);

    // Whatever staff decide, the customer is owed the rest of what was sent, and the wallet share comes back by itself.
    const { orderId } = stored;
    if (status === 'Pending')
      await callAs(callers.admin, 'orders-changeStatus', { orderId, status: 'Rejected' });
    if (status === 'Confirmed')
      await callAs(callers.admin, 'orders-changeStatus', { orderId, status: 'Cancelled' });
    expect(owedByHand(await shop.readOrder(id))).toBe(status === 'Confirmed' ? 79.99 : 99.99);
    expect(await customer.balances()).toEqual([100, 0]);
  });

  it.each([
    ['from the wallet', WALLET, 119.99],
    ['from the wallet after it was set to cash', CASH, 119.99],
    // They say that the proof shows the very payment that they have recorded.
    ['as staff have reported', 'staff', 0],
  ])('owes the customer what was sent again for an order that was paid %s', async (_, paidBy, owed) => {
    await merge('payment/info', upi);
    const customer = await shop.addCustomer({ balance: 200, cashback: 0 });
    const id = await customer.placeOrder(await shop.addProduct());
    const { order } = await shop.choose(await shop.readOrder(id), {});
    const { orderId } = order;
    if (paidBy !== 'staff') await customer.settle(paidBy, id, { walletAmount: order.totalAmountToPaid });
    else {
      await merge(`orders/${id}`, { status: 'Confirmed' });
      await callAs(callers.admin, 'payments-updatePaymentComplete', { orderId });
    }
    const [balance] = await customer.balances();
    await shop.set(paymentProofPath(id), { url: screenshot });
    const send = () => customer.call(MANUAL, { order, mode: 'upiManual', screenshot });
    expect([await send(), await send()]).toEqual(Array(2).fill({ status: 'pending' }));
    await review(id, owed ? 'accepted' : 'paidOnce');
    await moveOrder(staff, { orderId }, 'Dispatched', 'Delivered');
    // Staff return what was sent outside the app.
    expect([owedByHand(await shop.readOrder(id)), ...(await customer.balances())]).toEqual([
      owed,
      balance,
      0,
    ]);
    if (!owed) return;
    const refund = () =>
      callAs(callers.admin, 'orders-recordManualRefund', { orderId, amount: owed, outcome: 'toWallet' });
    expect([await refund(), await refund()]).toEqual([{ success: true }, { success: false }]);
    expect(await customer.balances()).toEqual([200, 0]);
    const refunded = await shop.readOrder(id);
    expect([owedByHand(refunded), refunded.ledger?.refunded]).toEqual([0, { secondPayment: owed }]);
  });

  it.each([
    // The payment covers the other item without the wallet.
    ['one of two items', 1, { owed: 99.99, balance: 20 }],
    ['all items, which cancels the order', 2, { owed: 219.98, balance: 20 }],
  ])('owes the customer the price of %s missing since the payment was sent', async (_, missing, expected) => {
    await merge('payment/info', upi);
    const customer = await shop.addCustomer({ balance: 20, cashback: 0 });
    const items = [[await shop.addProduct({ productQty: '2' }), 2]] as const;
    const { id, orderId } = await customer.place(
      await customer.order({ items, fields: { autoConfirmOrder: true } }),
    );
    await moveOrder(staff, { orderId }, 'Confirmed');
    const { order } = await shop.choose(await shop.readOrder(id), { walletAmount: 20 });
    await callAs(callers.admin, 'orders-saveUnavailableProducts', { orderId, unavailable: { 0: missing } });
    await shop.set(paymentProofPath(id), { url: screenshot });
    await customer.call(MANUAL, { order, mode: 'upiManual', screenshot });
    await review(id);
    if (missing < 2) await moveOrder(staff, { orderId }, 'Dispatched', 'Delivered');
    const [balance] = await customer.balances();
    expect({ owed: owedByHand(await shop.readOrder(id)), balance }).toEqual(expected);
  });

  it("accepts a proof image only from the order's customer", async () => {
    const { customer, id } = await placeOrder();
    const rule = uploadRules.find(rule => rule.matchPath(`upiManualPayment/${id}/image/1.png`))!;
    const uploaders = [{ ...callers.shopper, uid: customer.uid }, callers.otherShopper, callers.guest];
    expect(await Promise.all(uploaders.map(async caller => rule.allow(caller, [id], store)))).toEqual([
      true,
      false,
      false,
    ]);
  });
});

it('lets order staff and the assigned agent record collected cash', async () => {
  const { customer, id, order } = await placeOrder();
  const { orderId } = await order();
  const collect = (caller: Caller) => callAs(caller, 'payments-updatePaymentComplete', { orderId });
  await merge(`orders/${id}`, { deliveryAgentId: callers.agent.uid });
  await expect(collect(callers.agent)).rejects.toThrow('not-payable');
  await merge(`orders/${id}`, { deliveryAgentId: '' });
  await customer.settle(CASH, id, { walletAmount: 20 });
  for (const caller of [
    callers.guest,
    callers.shopper,
    callers.vendor,
    callers.agent,
    managerOf('admin-home'),
  ]) {
    await expect(collect(caller)).rejects.toThrow(/Not allowed|not found/);
    await expect(callAs(caller, 'payments-sendPaymentRequest', { orderId })).rejects.toThrow('Not allowed');
  }
  await merge(`orders/${id}`, { deliveryAgentId: callers.agent.uid });
  await collect(callers.agent);
  await collect(managerOf('admin-orders'));
  expect(await order()).toMatchObject({
    payment: { completed: true, mode: 'cash' },
    ledger: { paid: { other: 99.99 } },
  });
});

it('lets staff mark an order as paid that was delivered before its customer chose a payment mode', async () => {
  const { id, order } = await placeOrder();
  await merge(`orders/${id}`, { status: 'Delivered', payment: { status: 'failed' } });
  await callAs(callers.admin, 'payments-updatePaymentComplete', { orderId: (await order()).orderId });
  expect(await order()).toMatchObject({
    payment: { completed: true, mode: null, status: 'completed' },
    ledger: { paid: { other: 119.99 } },
  });
});

it('does not take a repeated report of the rest of an order for a payment by its customer', async () => {
  const { id, order } = await placeOrder();
  const halfPaid = {
    payment: { mode: 'paytm', completed: false },
    ledger: { paid: { online: 60 } },
  } as const;
  await merge(`orders/${id}`, { status: 'Confirmed', ...halfPaid });
  const { orderId } = await order();
  for (let repeat = 0; repeat < 2; repeat++)
    await callAs(callers.admin, 'payments-updatePaymentComplete', { orderId });
  expect(await order()).toMatchObject({
    payment: { completed: true },
    ledger: { paid: { online: 60, other: 59.99 } },
  });
});

it('reports cash that was collected after the customer had paid online', async () => {
  const { customer, id, order } = await placeOrder();
  await customer.settle(CASH, id);
  const attempt = await customer.startOrderPayment('paytm', id);
  await sandbox.pay(attempt);
  await customer.check(attempt);
  const { orderId } = await order();
  await expect(callAs(callers.admin, 'payments-updatePaymentComplete', { orderId })).rejects.toThrow(
    'already-paid',
  );
});

it.each(
  [
    ...['startPayment', 'getCheckSumApi', 'createOrderCashfree', 'payWithStripe', 'getOrderDetailsCashfree'],
    ...['saveOrderPaymentDetails', 'ac_saveOrderPaymentDetails', 'paymentWithCash', 'ac_paymentWithCash'],
    ...['completePaymentWithWallet', 'completeManualPayment', 'updateUserWalletAmount'],
  ]
    .map(name => `payments-${name}`)
    .concat('wallet-orderPaymentWithWallet', 'wallet-addMoneyToWalletByUser'),
)('%s is for shoppers only and validates its argument', async name => {
  for (const caller of [callers.guest, callers.agent, callers.vendor, callers.admin])
    await expect(callAs(caller, name, {})).rejects.toThrow('Not allowed');
  const id = '../users/x';
  const malformed = { id, attemptId: id, orderId: id, order: { id }, totalAmountToPaid: 1, amount: 1e300 };
  for (const argument of [null, malformed, { id: 'new', totalAmountToPaid: 1, products: 'x'.repeat(1e5) }])
    await expect(callAs(callers.shopper, name, argument)).rejects.toMatchObject({
      code: expect.stringMatching(/invalid|not-found/) as string,
    });
});
