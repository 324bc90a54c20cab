import { describe, expect, it } from 'vitest';
import type { OrderLine } from '../order/order-line.ts';
import { roundMoney } from '../pricing/round-money.ts';
import type { OrderLedger, OrderStatus } from '../order/order.ts';
import { withDefaults } from '../settings/read-settings.ts';
import { canPayCash, canPayInParts } from './cash-on-delivery.ts';
import { amountDue, calculateTerms, type PayableOrder } from './payment-terms.ts';
import { noShares, offeredShares, usableShares } from './wallet-shares.ts';

const lines = (...rates: number[]) => rates.map(gst => ({ gst }) as OrderLine);
const order = (totalAmountToPaid: number, fields: Partial<PayableOrder> = {}): PayableOrder => ({
  products: lines(0, 12, 5),
  totalAmountToPaid,
  defaultGst: 0,
  ...fields,
});
const paid = (amounts: OrderLedger['paid']) => ({ ledger: { paid: amounts } as OrderLedger });
const percent = (charge: number, maxCharge = 0) => ({ charge, type: 'percent', chargeName: '', maxCharge });
const inFull = { ...noShares, isPartial: false };
const taxed = withDefaults('payment/info');
const untaxed = withDefaults('payment/info', { isGstApplicable: false });

describe('calculateTerms', () => {
  it.each([
    ['a percentage of what is left', order(575), { walletAmount: 50, cashbackAmount: 25 }, percent(2), 10],
    ['at most the maximum', order(500), noShares, percent(10, 30), 30],
    ['a flat amount', order(500), noShares, { ...percent(7, 3), type: 'flat' }, 7],
    [
      'nothing when only delivery is left',
      order(140, { delivery: 40 }),
      { walletAmount: 120, cashbackAmount: 0 },
      percent(2),
      0,
    ],
  ])('charges %s', (_, payable, shares, surcharge, expected) => {
    const terms = calculateTerms(payable, { ...shares, isPartial: false, surcharge }, taxed);
    expect(terms.extraChargeOnPayment.charge).toBe(expected);
    expect(terms.totalAmountToPaid).toBe(payable.totalAmountToPaid + expected);
    expect(terms.defaultGst).toBe(roundMoney(expected - expected / 1.05));
  });

  it('adds no tax in a shop without tax', () => {
    expect(calculateTerms(order(500), { ...inFull, surcharge: percent(2) }, untaxed).defaultGst).toBe(0);
  });

  it('removes the surcharge of the previous mode and its tax', () => {
    const original = order(333.33, { defaultGst: 15.87 });
    const first = calculateTerms(original, { ...inFull, surcharge: percent(2.5) }, taxed);
    expect(calculateTerms({ ...original, ...first }, inFull, taxed)).toMatchObject({
      totalAmountToPaid: 333.33,
      defaultGst: 15.87,
    });
  });

  it.each([
    [30, 300, 699.99],
    [0, 0, 999.99],
  ])('splits 999.99 with %i percent in cash', (codPercentage, cod, online) => {
    const choices = { ...noShares, isPartial: true, surcharge: percent(2) };
    const terms = calculateTerms(order(999.99), choices, { ...taxed, codPercentage });
    expect([terms.partialPayment.cod, amountDue({}, terms)]).toEqual([cod, online]);
  });

  it('stores whole cents', () => {
    const terms = calculateTerms(order(333.33), { ...inFull, surcharge: percent(2.5) }, taxed);
    expect(terms).toMatchObject({ totalAmountToPaid: 341.66, defaultGst: 0.4 });
  });

  it.each([
    ['the wallet', undefined, 20],
    ['a mode with a lower surcharge', percent(5), 20],
    ['a mode with a higher surcharge', { ...percent(30), type: 'flat' }, 30],
  ])('keeps the surcharge of an online part when the rest is paid with %s', (_, surcharge, charge) => {
    const choices = { ...noShares, isPartial: true, surcharge: percent(2) };
    const first = calculateTerms(order(1000), choices, { ...taxed, codPercentage: 10 });
    const partlyPaid = { ...order(1000), ...first, ...paid({ online: 900 }) };
    const rest = calculateTerms(partlyPaid, { ...inFull, surcharge }, taxed);
    expect(rest).toMatchObject({ totalAmountToPaid: 1000 + charge, extraChargeOnPayment: { charge } });
    expect(amountDue(partlyPaid, rest)).toBe(100 + charge);
    expect(usableShares(partlyPaid, { balance: 500 }, withDefaults('settings/wallet', {})).walletAmount).toBe(
      120,
    );
  });

  it('does not charge again what was paid online', () => {
    const partlyPaid = order(1000, paid({ online: 700 }));
    expect(amountDue(partlyPaid, calculateTerms(partlyPaid, inFull, taxed))).toBe(300);
  });
});

it.each([
  ['no cashback below the minimum', order(400), 300, 200, { minOrderAmnt: 500 }, [300, 0]],
  ['cashback up to the limit', order(800), 300, 900, { maxWalletAmntPerOrder: 500 }, [300, 500]],
  ['a limit of 1000 by default', order(1500), 900, 2000, { maxWalletAmntPerOrder: 0 }, [500, 1000]],
  ['what the order has already debited', order(400, paid({ wallet: 100 })), 50, 0, {}, [150, 0]],
  ['no more than is left to pay', order(400, paid({ online: 350 })), 300, 20, {}, [30, 20]],
  ['existing money while the wallet is off', order(400), 300, 20, { active: false }, [300, 20]],
])('usableShares takes %s', (_, payable, balance, cashback, settings, [walletAmount, cashbackAmount]) => {
  expect(usableShares(payable, { balance, cashback }, withDefaults('settings/wallet', settings))).toEqual({
    walletAmount,
    cashbackAmount,
  });
});

it.each<
  [what: string, payable: PayableOrder, balance: number, cashback: number, shares: number[], OrderStatus?]
>([
  ['leave a gateway the smallest payment', order(100), 99.6, 0, [99, 0]],
  ['leave it from the cashback, if necessary', order(100), 0.2, 99.4, [0, 99]],
  ['cover the order', order(100), 100, 0, [100, 0]],
  ['cover what they can', order(100), 99, 0, [99, 0]],
  ['cover what they can of an order that no gateway accepts', order(0.8), 0.5, 0, [0.5, 0]],
  ['keep what has left with the goods', order(100, paid({ wallet: 99.6 })), 0, 0, [99.6, 0], 'Dispatched'],
])('balances %s', (_, payable, balance, cashback, [walletAmount, cashbackAmount], status = 'Pending') =>
  expect(
    offeredShares({ ...payable, status }, { balance, cashback }, withDefaults('settings/wallet')),
  ).toEqual({
    walletAmount,
    cashbackAmount,
  }),
);

it('offers payment in parts only if something is delivered', () => {
  const membership = { orderType: 'membership' } as const;
  const offers = (...products: object[]) => canPayInParts({ products }, { codPercentage: 50 });
  expect([offers(membership), offers(membership, {}), offers({})]).toEqual([false, true, true]);
});

it.each([
  ['by default', {}, {}, true, true],
  ['without payment settings', {}, undefined, true, true],
  ['when the shop has turned it off', {}, { isCod: false }, true, false],
  ['when the shop takes partial payments', {}, { codPercentage: 30 }, true, false],
  ['when the coupon forbids it', {}, {}, false, false],
  ['when a product forbids it', { isCod: false }, {}, true, false],
  ['for a membership', { orderType: 'membership' }, {}, true, false],
])('decides on cash on delivery %s', (_, line, settings, couponAllowsCash, expected) => {
  const products = [...lines(5), line as OrderLine];
  expect(canPayCash({ products }, withDefaults('payment/info', settings), couponAllowsCash)).toBe(expected);
});

it.each<[OrderStatus | undefined, boolean]>([
  [undefined, true],
  ['Pending', true],
  ['Dispatched', true],
  ['Delivered', false],
])('offers cash only while somebody still comes to collect it: %s', (status, expected) => {
  const order = { status, products: lines(5) };
  const settings = (codPercentage: number) => withDefaults('payment/info', { codPercentage });
  expect([canPayCash(order, settings(100), true), canPayInParts(order, settings(30))]).toEqual([
    expected,
    expected,
  ]);
});
