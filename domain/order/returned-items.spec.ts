import { expect, it } from 'vitest';
import type { OrderLine } from './order-line.ts';
import type { LineCounts } from './edit-order.ts';
import type { Order, OrderLedger } from './order.ts';
import {
  acceptsReturn,
  calcReturnPrice,
  canCorrectReturn,
  hasReturnableItems,
  returnableCounts,
  returnPriceLimits,
} from './returned-items.ts';

const line = (fields: Partial<OrderLine>) =>
  ({ gst: 0, gstObj: { value: 0, total: 0 }, ...fields }) as OrderLine;

/** Two of three lemons were supplied, and two of ten days of milk have an order. It costs 20 + 100 + 40 for the delivery. */
const order = (fields: Partial<Order> = {}) =>
  ({
    status: 'Delivered',
    payment: { completed: true },
    products: [
      line({ price: 10, quantity: 3 }),
      line({ orderType: 'subscription', price: 10, quantity: 10 }),
      line({ orderType: 'free', price: 0, quantity: 1 }),
    ],
    unavailable: { 0: 1 },
    ...{ totalAmountToPaid: 160, delivery: 40, storePickupObj: {} },
    ...fields,
    ledger: { ordered: { 1: 2 }, paid: { wallet: 160 }, ...fields.ledger },
  }) as Partial<Order> as Order;

it('offers to return what was supplied, and a subscription as one item without the days that have an order', () => {
  expect(returnableCounts(order())).toEqual({ 0: 2, 1: 1, 2: 1 });
  const items: LineCounts[] = [{ 0: 1 }, { 1: 1 }, { 0: 2, 1: 1, 2: 1 }];
  expect(items.map(counts => calcReturnPrice(order(), counts))).toEqual([10, 80, 100]);
  expect(returnPriceLimits(order())).toEqual({ min: 0, max: 140 });
});

it('rounds the price of the days that have an order as their orders do', () => {
  const products = [line({ orderType: 'subscription', price: 10, quantity: 2, couponDiscount: 0.01 })];
  const ledger = { ordered: { 0: 1 }, paid: { wallet: 19.99 } } as Partial<OrderLedger> as OrderLedger;
  const subscription = order({ products, unavailable: {}, totalAmountToPaid: 19.99, ledger });
  // The first day costs 10.00.
  expect(returnPriceLimits(subscription)).toEqual({ min: 0, max: 9.99 });
});

const goods: Partial<Order> = {
  products: [
    line({ price: 10, quantity: 2 }),
    line({ price: 5, quantity: 1 }),
    line({ orderType: 'free', price: 0, quantity: 1 }),
  ],
  ...{ unavailable: {}, totalAmountToPaid: 65, returned: { 0: 1 }, returnedPrice: 3 },
};
const refunded = { ordered: {}, paid: { wallet: 65 }, returned: { wallet: 3 }, refunded: { onReturn: 3 } };
const returned = order({ ...goods, ledger: refunded as Partial<OrderLedger> as OrderLedger });

it('keeps the price of earlier items, and offers all that is left once only free products are', () => {
  const items: LineCounts[] = [{ 0: 1 }, { 0: 2 }, { 0: 2, 1: 1 }];
  expect(items.map(counts => calcReturnPrice(returned, counts))).toEqual([3, 13, 65]);
});

it.each<[boolean, what: string, LineCounts, price: number, Partial<Order>?]>([
  [true, 'the same again', { 0: 1 }, 3],
  [true, 'the same items for another price', { 0: 1 }, 65],
  [true, 'another item for nothing more', { 0: 1, 1: 1 }, 3],
  [false, 'fewer items than have come back', { 1: 1 }, 10],
  [false, 'more items than were supplied', { 0: 3 }, 10],
  [false, 'a line that does not exist', { 0: 1, 3: 1 }, 10],
  [false, 'less money than has gone back', { 0: 1 }, 2.99],
  [false, 'more than the order costs', { 0: 1 }, 65.01],
  [false, 'an amount that nobody can pay', { 0: 1 }, 3.001],
  [false, 'no item', {}, 3, { returned: {} }],
  [false, 'an item of an order that is on its way', { 0: 1 }, 3, { status: 'Dispatched' }],
])('acceptsReturn returns %s for %s', (expected, _, counts, price, change = {}) => {
  expect(acceptsReturn({ ...returned, ...change }, counts, price)).toBe(expected);
});

it('takes nothing off the returned price of an order that was paid without it', () => {
  const paid = { ordered: {}, paid: { other: 62 } } as Partial<OrderLedger> as OrderLedger;
  expect(returnPriceLimits(order({ ...goods, ledger: paid }))).toEqual({ min: 3, max: 65 });
  // Nobody has paid for what had come back of a subscription's day by then, either.
  const withDay = { ordered: {}, notDue: 10, paid: { other: 55 } } as Partial<OrderLedger> as OrderLedger;
  expect(returnPriceLimits(order({ ...goods, ledger: withDay }))).toEqual({ min: 0, max: 65 });
  const unpaid = order({ ...goods, payment: { completed: false, mode: 'cash', details: null } });
  expect(returnPriceLimits({ ...unpaid, ledger: undefined })).toEqual({ min: 0, max: 65 });
});

it.each<[what: string, isLeft: boolean, isCorrectable: boolean, Partial<Order>]>([
  ['delivered', true, false, { returned: undefined }],
  ['on its way', false, false, { status: 'Dispatched' }],
  ['returned in part', true, true, {}],
  ['returned, but not refunded in full', false, true, { returned: { 0: 2, 1: 1 } }],
  [
    'returned and refunded',
    false,
    false,
    {
      ...{ returned: { 0: 2, 1: 1 }, returnedPrice: 65 },
      ledger: { ...refunded, returned: { wallet: 65 } } as Partial<OrderLedger> as OrderLedger,
    },
  ],
])('tells what staff can record for an order that is %s', (_, isLeft, isCorrectable, change) => {
  const changed = { ...returned, ...change };
  expect([hasReturnableItems(changed), canCorrectReturn(changed)]).toEqual([isLeft, isCorrectable]);
});
