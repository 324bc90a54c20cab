import { expect, it } from 'vitest';
import type { Coupon } from '#domain/coupon/coupon';
import type { OrderQuote } from '#domain/order/order-quote';
import { startTestServer } from '#backend/testing/start-test-server';

const server = await startTestServer();
const { store } = server.backend;
const { client, user } = await server.signIn('+919000000001');
const { client: otherClient } = await server.signIn('+919000000002');
await store.transaction(async tx => {
  await tx.set('products/tea', { prodName: 'Tea', prodPrice: 300, gst: 5 });
  await tx.set('products/rice', { prodName: 'Rice', prodPrice: 100 });
  await tx.set('features/delivery', { isAllowAllPincodes: true, defaultDeliveryAmt: '40' });
});

const call = <Result>(name: string, argument: object, caller = client) =>
  caller.request<Result>({ do: 'call', name: `orders-${name}`, argument });
const address = { pincode: '682001' };
const products = [
  { productId: 'tea', quantity: 1 },
  { productId: 'rice', quantity: 2 },
];
const paymentDetails = await call<OrderQuote>('getOrderPaymentDetails', { address, products });

const coupon: Omit<Coupon, 'createdAt'> = {
  ...{ name: 'FRESH', qty: 5, usage: 0, perUser: 1, minOrderAmount: 500, type: 'percentage', amount: 10 },
  ...{ maxDiscount: 0, validUpto: '2999-12-31T10:00:00+05:30', notApplicableProducts: [] },
};
const forOtherUsers = { specificUsers: { isAllowed: true, users: [{ id: 'another-user' }] } };

it.each<[what: string, fields: Partial<Coupon>, discount: number]>([
  ['for the whole order', {}, 50],
  ['with a limit', { maxDiscount: 30 }, 30],
  ['that is worth more than the order', { type: 'flat', amount: 9000 }, 500],
  ['for one product', { applicableStatus: 'applicable', notApplicableProducts: [{ id: 'tea' }] }, 30],
  [
    'that excludes one product',
    { applicableStatus: 'notApplicable', notApplicableProducts: [{ id: 'tea' }] },
    20,
  ],
  [
    'that matches no product in the order',
    { applicableStatus: 'applicable', notApplicableProducts: [{ id: 'oil' }] },
    0,
  ],
])('applies a coupon %s', async (_, fields, discount) => {
  await store.transaction(tx =>
    tx.set('features/coupons/codes/c1', { ...coupon, createdAt: tx.now, ...fields }),
  );
  expect(await call('verifyCouponCode', { code: 'FRESH', paymentDetails })).toMatchObject({
    success: true,
    data: { couponId: 'c1' },
    details: { totalCouponDiscount: discount, totalAmountToPaid: 540 - discount },
  });
});

it('keeps the plan of a subscription, although another device has since requested a quote for another plan', async () => {
  await store.transaction(tx => tx.set('features/coupons/codes/c1', { ...coupon, createdAt: tx.now }));
  const requestQuote = (day: string) => {
    const subData = { type: 'weekly', qtyPerDay: 1, deliveryDays: [day], totalWeeks: 4, totalDeliveries: 4 };
    const line = { productId: 'tea', orderType: 'subscription', quantity: 4, subData };
    return call<OrderQuote>('getOrderPaymentDetails', { address, products: [line] });
  };
  const quote = await requestQuote('Monday');
  await requestQuote('Friday');
  expect(await call('verifyCouponCode', { code: 'FRESH', paymentDetails: quote })).toMatchObject({
    details: { products: [{ subData: { deliveryDays: ['Monday'] } }] },
  });
});

it.each<[fields: Partial<Coupon>, failureMsg: string]>([
  [{ name: 'OTHER' }, 'This coupon code does not exist.'],
  [{ validUpto: '2026-01-01' }, 'This coupon has expired.'],
  [{ validUpto: undefined }, 'This coupon has expired.'],
  [{ validUpto: '31/12/2025' }, 'This coupon has expired.'],
  [{ usage: 5 }, 'This coupon has been used up.'],
  [forOtherUsers, 'This coupon is not valid for your account.'],
  [{ minOrderAmount: 500.01 }, 'This coupon is valid for orders from ₹500.01.'],
])('rejects a coupon with %j and gives the reason', async (fields, failureMsg) => {
  await store.transaction(tx =>
    tx.set('features/coupons/codes/c1', { ...coupon, createdAt: tx.now, ...fields }),
  );
  const expected = { success: false, failureMsg };
  expect(await call('verifyCouponCode', { code: 'FRESH', paymentDetails })).toEqual(expected);
});

it('enforces the per-user limit and explains it in the language of the client', async () => {
  await store.transaction(async tx => {
    await tx.set('features/coupons/codes/c1', { ...coupon, createdAt: tx.now });
    // A cancelled order, which has released its coupon.
    const ledger = { stock: [], coupon: '', freeProducts: [], slot: null };
    await tx.set('orders/o1', {
      orderId: 1,
      userId: user.uid,
      couponId: 'c1',
      status: 'Cancelled',
      payment: { completed: false, mode: null, details: null },
      products: [],
      ledger,
    });
  });
  const verify = () => call('verifyCouponCode', { code: 'fresh', paymentDetails, language: 'de' });
  expect(await verify()).toMatchObject({ success: true });
  await store.transaction(tx => tx.update('orders/o1', { status: 'Delivered', 'ledger.coupon': 'c1' }));
  expect(await verify()).toEqual({ success: false, failureMsg: 'Du hast diesen Gutschein schon eingelöst.' });
});

it("rejects another user's quote", async () => {
  const theirs = call('verifyCouponCode', { code: 'FRESH', paymentDetails }, otherClient);
  await expect(theirs).rejects.toMatchObject({ code: 'not-found' });
});

it('rejects a text that is no language', async () => {
  const request = call('verifyCouponCode', { code: 'FRESH', paymentDetails, language: 'x_y' });
  await expect(request).rejects.toMatchObject({ code: 'invalid' });
});

it('rate-limits attempts to guess a code', async () => {
  const attempts = Array.from({ length: 100 }, (_, code) =>
    call('verifyCouponCode', { code: `FRESH${code}`, paymentDetails }),
  );
  const results = await Promise.allSettled(attempts);
  expect(results.at(-1)).toMatchObject({ reason: { code: 'too-many' } });
});
