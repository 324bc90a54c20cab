import { expect, it } from 'vitest';
import type { Order, OrderLedger } from './order.ts';
import {
  answerableAmounts,
  isPayable,
  orderBalance,
  paymentSplit,
  priceRefunds,
  recordRefund,
  splitRefund,
} from './order-balance.ts';

const payments = {
  none: { completed: false, mode: null, details: null },
  cash: { completed: false, mode: 'cash', details: null },
  paid: { completed: true, mode: 'razorpay', details: null },
} as const;

/** A confirmed order of 500 without products. */
const order = (fields: Partial<Order>, paid?: OrderLedger['paid'], ledger: Partial<OrderLedger> = {}) =>
  ({
    ...{
      status: 'Confirmed',
      totalAmountToPaid: 500,
      autoConfirmOrder: false,
      payment: payments.none,
      ...fields,
    },
    ledger: { paid, ...ledger },
  }) as Partial<Order> as Order;

const nothing = { balance: 0, cashback: 0, byHand: 0 };
const half = { wallet: 50, cashback: 30, online: 170 };

it.each([
  ['unpaid', order({}), { due: 500, cashToCollect: 0, refund: nothing }],
  ['unpaid, with a chosen wallet share', order({ walletAmount: 500 }), { due: 500 }],
  ['due in cash', order({ payment: payments.cash }), { due: 500, cashToCollect: 500 }],
  ['half paid', order({ payment: payments.cash }, half), { due: 250, cashToCollect: 250, refund: nothing }],
  [
    'half paid, with most items unavailable',
    order({ payment: payments.cash, totalAmountToPaid: 100 }, half),
    { due: 0, cashToCollect: 0, isPaid: true, refund: { ...nothing, balance: 150 } },
  ],
  [
    'paid, with an unavailable item',
    order({ payment: payments.paid, unavailableRefund: 400 }, { wallet: 200, cashback: 300 }),
    { price: 100, due: 0, refund: { balance: 200, cashback: 200, byHand: 0 } },
  ],
  [
    'paid with a payment proof, and wholly unavailable',
    order({ payment: payments.paid, unavailableRefund: 500 }, { other: 450, wallet: 50 }),
    { price: 0, refund: { balance: 50, cashback: 0, byHand: 450 } },
  ],
  [
    'unavailable items above what was paid',
    order({ payment: payments.paid, unavailableRefund: 900 }, { online: 500 }),
    { refund: { ...nothing, balance: 500 } },
  ],
  [
    'cancelled, after cash was collected',
    order(
      { status: 'Cancelled', payment: { ...payments.cash, completed: true } },
      { other: 400, cashback: 100 },
    ),
    { price: 0, due: 0, refund: { balance: 0, cashback: 100, byHand: 400 } },
  ],
  ['cancelled before it was paid', order({ status: 'Cancelled' }), { due: 0, refund: nothing }],
  [
    'returned without a refund',
    order({ status: 'Returned', payment: payments.paid, returnedPrice: 0 }, { online: 500 }),
    { price: 500, refund: nothing },
  ],
  [
    'returned in part without having been paid',
    order({ status: 'Delivered', payment: payments.cash, returnedPrice: 200 }),
    { price: 300, due: 300, isPaid: false, refund: nothing },
  ],
  [
    'half paid, with most items returned',
    order({ status: 'Delivered', payment: payments.cash, returnedPrice: 400 }, half),
    { price: 100, due: 0, isPaid: true, refund: { ...nothing, balance: 150 } },
  ],
  [
    'returned and refunded, before staff have paid back an unavailable item',
    order(
      { status: 'Returned', payment: payments.paid, unavailableRefund: 100, returnedPrice: 400 },
      { other: 500 },
      { returned: { other: 400 }, refunded: { onReturn: 400 } },
    ),
    { price: 0, due: 0, refund: { ...nothing, byHand: 100 } },
  ],
  ['delivered before it was paid', order({ status: 'Delivered' }), { due: 500, refund: nothing }],
  [
    'paid, of which a part has moved to the deliveries of a subscription',
    order({ status: 'Cancelled', payment: payments.paid }, { online: 500 }, { transferred: { online: 300 } }),
    { refund: { ...nothing, balance: 200 } },
  ],
])('orderBalance of an order that is %s', (_, given, expected) => {
  expect(orderBalance(given)).toMatchObject(expected);
});

it.each<[string, paid: OrderLedger['paid'], ledger: Partial<OrderLedger>, expected: number]>([
  ['the cash that was recorded', { wallet: 50, other: 450 }, {}, 450],
  ['what has not gone back to the customer', { other: 450 }, { returned: { other: 100 } }, 350],
  ['what has moved to the deliveries of a subscription', { other: 450 }, { transferred: { other: 60 } }, 450],
  ['nothing that a gateway has captured', { online: 500 }, {}, 0],
])('staff can take back %s', (_, paid, ledger, expected) => {
  expect(answerableAmounts(order({}, paid, ledger)).takenBack).toBe(expected);
});

it.each([
  [true, 'confirmed and unpaid', order({})],
  [true, 'delivered and unpaid', order({ status: 'Delivered' })],
  [false, 'paid in full by its online part', order({ payment: payments.cash, totalAmountToPaid: 100 }, half)],
  [false, 'paid', order({ payment: payments.paid })],
  [false, 'cancelled', order({ status: 'Cancelled' })],
  [false, 'waiting for the shop', order({ status: 'Pending' })],
  [true, 'confirmed by its payment', order({ status: 'Pending', autoConfirmOrder: true })],
  [
    true,
    'free of charge, and confirmed by its payment',
    order({ status: 'Pending', autoConfirmOrder: true, totalAmountToPaid: 0 }),
  ],
  [false, 'a quotation without prices', order({ orderType: 'quotation', totalAmountToPaid: 0 })],
])('isPayable returns %s for an order that is %s', (expected, _, given) => {
  expect(isPayable(given)).toBe(expected);
});

it('records refunds by source, so that the next one returns only the rest', () => {
  const cancelled = order({ status: 'Cancelled' }, { online: 100, wallet: 50, other: 30, cashback: 20 });
  const first = recordRefund(cancelled, { balance: 120, cashback: 20, byHand: 0 }, 'onCancellation');
  expect(first.returned).toEqual({ online: 100, wallet: 20, other: 0, cashback: 20 });
  const rest = { ...cancelled, ledger: { ...cancelled.ledger!, ...first } };
  expect(orderBalance(rest).refund).toEqual({ balance: 30, cashback: 0, byHand: 30 });
  expect(recordRefund(rest, { ...nothing, byHand: 30 }, 'byHand').refunded).toEqual({
    onCancellation: 140,
    byHand: 30,
  });
});

it('returns cashback only once the money is used up', () => {
  const paid = order({}, { wallet: 60, other: 10, cashback: 40 });
  expect(splitRefund(paid, 90)).toEqual({ balance: 60, byHand: 10, cashback: 20 });
});

it('splits the total into what was received and the rest', () => {
  const partialPayment = { status: true, cod: 250, online: { amount: 170, completed: true } };
  expect(paymentSplit(order({ partialPayment, walletAmount: 400 }, half))).toEqual({
    wallet: 50,
    cashback: 30,
    online: 170,
    returned: 0,
    rest: 250,
  });
  const paidLess = order({ payment: payments.paid, returnedPrice: 100 }, { other: 400 });
  expect(paymentSplit(paidLess)).toMatchObject({ returned: 100, rest: 400 });
  const refunded = order({ payment: payments.paid, returnedPrice: 100 }, { other: 500 });
  expect(paymentSplit(refunded)).toMatchObject({ returned: 0, rest: 500 });
});

const returned = { status: 'Returned', payment: payments.paid } as const;
const paidTwice = { online: 500, other: 500 };

it.each([
  [
    'a second payment was returned by hand',
    order(returned, paidTwice, { returned: paidTwice, refunded: { onReturn: 500, byHand: 500 } }),
    { toWallet: 500, byHand: 0 },
  ],
  [
    'a second payment was credited to the wallet',
    order(returned, paidTwice, { returned: paidTwice, refunded: { onReturn: 500, secondPayment: 500 } }),
    { toWallet: 500, byHand: 0 },
  ],
  [
    'an unavailable item was paid back by hand before',
    order(
      { ...returned, totalAmountToPaid: 400, unavailablePrice: 100 },
      { other: 500 },
      { returned: { other: 500 }, refunded: { onReturn: 400, byHand: 100 } },
    ),
    { toWallet: 400, byHand: 100 },
  ],
  [
    'staff still have to pay it back',
    order({ status: 'Cancelled', payment: payments.paid }, { other: 500 }),
    { toWallet: 0, byHand: 500 },
  ],
])('priceRefunds leaves out what was no part of the price: %s', (_, given, expected) => {
  expect(priceRefunds(given)).toEqual(expected);
});
