import { expect, it } from 'vitest';
import type { Coupon } from '#domain/coupon/coupon';
import type { OrderQuote } from '#domain/order/order-quote';
import { startTestServer } from '#backend/testing/start-test-server';

const shop = await startTestServer();
const { store } = shop.backend;
const { phone, person } = await shop.signIn('+919000000001');
const { phone: neighbours } = await shop.signIn('+919000000002');
await store.transaction(async tx => {
  await tx.set('products/tea', { prodName: 'Tea', prodPrice: 300, gst: 5 });
  await tx.set('products/rice', { prodName: 'Rice', prodPrice: 100 });
  await tx.set('features/delivery', { isAllowAllPincodes: true, defaultDeliveryAmt: '40' });
});

const call = <Answer>(name: string, argument: object, from = phone) =>
  from.ask<Answer>({ do: 'call', name: `orders-${name}`, argument });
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
const ofOthers = { specificUsers: { isAllowed: true, users: [{ id: 'somebody' }] } };

it.each<[what: string, fields: Partial<Coupon>, discount: number]>([
  ['for the whole order', {}, 50],
  ['with a limit', { maxDiscount: 30 }, 30],
  ['that is worth more than the order', { type: 'flat', amount: 9000 }, 500],
  ['for one product', { applicableStatus: 'applicable', notApplicableProducts: [{ id: 'tea' }] }, 30],
  ['not for one product', { applicableStatus: 'notApplicable', notApplicableProducts: [{ id: 'tea' }] }, 20],
  ['for nothing in it', { applicableStatus: 'applicable', notApplicableProducts: [{ id: 'oil' }] }, 0],
])('takes a coupon %s', async (_, fields, discount) => {
  await store.transaction(tx =>
    tx.set('features/coupons/codes/c1', { ...coupon, createdAt: tx.now, ...fields }),
  );
  expect(await call('verifyCouponCode', { code: 'FRESH', paymentDetails })).toMatchObject({
    success: true,
    data: { couponId: 'c1' },
    details: { totalCouponDiscount: discount, totalAmountToPaid: 540 - discount },
  });
});

it.each<[fields: Partial<Coupon>, failureMsg: string]>([
  [{ name: 'OTHER' }, 'This coupon code does not exist.'],
  [{ validUpto: '2026-01-01' }, 'This coupon has expired.'],
  [{ usage: 5 }, 'This coupon has been used up.'],
  [ofOthers, 'This coupon is not valid for your account.'],
  [{ minOrderAmount: 500.01 }, 'This coupon is valid for orders from ₹500.01.'],
])('refuses one with %j in words', async (fields, failureMsg) => {
  await store.transaction(tx =>
    tx.set('features/coupons/codes/c1', { ...coupon, createdAt: tx.now, ...fields }),
  );
  const answer = { success: false, failureMsg };
  expect(await call('verifyCouponCode', { code: 'FRESH', paymentDetails })).toEqual(answer);
});

it('counts the orders of each person, in the language of the phone', async () => {
  await store.transaction(async tx => {
    await tx.set('features/coupons/codes/c1', { ...coupon, createdAt: tx.now });
    await tx.set('orders/o1', { orderId: 1, userId: person.uid, couponId: 'c1', status: 'Cancelled' });
  });
  const ask = () => call('verifyCouponCode', { code: 'fresh', paymentDetails, language: 'de' });
  expect(await ask()).toMatchObject({ success: true });
  await store.transaction(tx => tx.update('orders/o1', { status: 'Pending' }));
  expect(await ask()).toEqual({ success: false, failureMsg: 'Du hast diesen Gutschein schon eingelöst.' });
});

it('knows nobody else by a quote', async () => {
  const theirs = call('verifyCouponCode', { code: 'FRESH', paymentDetails }, neighbours);
  await expect(theirs).rejects.toMatchObject({ code: 'not-found' });
});

it('lets nobody try out all words', async () => {
  const tries = Array.from({ length: 100 }, (_, code) =>
    call('verifyCouponCode', { code: `FRESH${code}`, paymentDetails }),
  );
  const answers = await Promise.allSettled(tries);
  expect(answers.at(-1)).toMatchObject({ reason: { code: 'too-many' } });
});
