import { expect, it } from 'vitest';
import { roundMoney } from '../pricing/round-money.ts';
import { calcUnavailablePrice, changePieces } from './edit-order.ts';
import type { OrderLine } from './order-line.ts';
import type { Order } from './order.ts';

const line = (fields: Partial<OrderLine>) =>
  ({ gst: 0, gstObj: { value: 0, total: 0 }, ...fields }) as OrderLine;
const twoPacks = {
  ...{ quantity: 2, totalPieces: 12, price: 240, mrpPrice: 150 },
  pack: { weight: '6', variantType: 'pieces', price: 120 },
};
const exclusiveTax = { gst: 5, gstExclusive: true, gstObj: { value: 5, total: 12 } };

it.each([
  ['a pack of pieces', twoPacks, 1, 120],
  ['a line whose pieces were reduced', { ...twoPacks, totalPieces: 3, price: 60 }, 2, 60],
  ['units with a coupon', { quantity: 4, price: 25, couponDiscount: 8 }, 2, 46],
  [
    'units with both discounts',
    { quantity: 3, price: 10, couponDiscount: 1, membershipDiscount: 1 },
    1,
    9.33,
  ],
  ['units whose tax was added to the price', { quantity: 2, price: 120, ...exclusiveTax }, 1, 126],
])('prices unavailable items: %s', (_, fields, count, price) => {
  expect(calcUnavailablePrice({ products: [line(fields)], storePickupObj: {} }, { 0: count })).toBe(price);
});

const membership = line({ orderType: 'membership', quantity: 1, price: 200 });
const goods = line({ quantity: 2, price: 30 });
const gift = line({ orderType: 'free', quantity: 1, price: 0 });
const charges = { delivery: 40, storePickupObj: {}, extraChargeOnOrder: { name: 'Packing', charge: 5 } };

it.each([
  ['a membership alone is left', [membership, goods, gift], { 1: 2 }, 105],
  ['a membership and a part of the goods are left', [membership, goods], { 1: 1 }, 30],
  ['the membership is unavailable', [membership, goods], { 0: 1 }, 200],
  [
    'the deliveries of a subscription are left',
    [membership, goods, line({ orderType: 'subscription', quantity: 3, price: 9 })],
    { 1: 2 },
    60,
  ],
  ['nothing was marked', [membership], {}, 0],
])('charges nothing for delivery once nothing is delivered: %s', (_, products, unavailable, price) => {
  expect(calcUnavailablePrice({ products, ...charges }, unavailable)).toBe(price);
});

const piecesWith = (discount: Partial<OrderLine>) => [
  line({ price: 50, quantity: 3 }),
  line({ ...twoPacks, ...exclusiveTax, ...discount }),
];

it.each([
  ['more pieces', 15, {}, { totalAmountToPaid: 475, productsPrice: 450, defaultGst: 13.57 }],
  ['fewer pieces', 2, {}, { totalAmountToPaid: 202, discountOnMrp: 10.5 }],
  ['a line that falls below its coupon', 1, {}, { totalAmountToPaid: 190, couponDiscount: 21 }],
  [
    'more pieces for a member',
    15,
    { products: piecesWith({ membershipDiscount: 30 }), couponDiscount: 0, membershipDiscount: 30 },
    { totalAmountToPaid: 475, defaultGst: 13.57 },
  ],
  ['an unavailable pack', 6, { unavailable: { 1: 1 } }, { totalAmountToPaid: 238, unavailablePrice: 48 }],
])('keeps the price rows equal to the total with %s', (_, pieces, fields, expected) => {
  const stored: object = {
    products: piecesWith({ couponDiscount: 30 }),
    ...{ totalMrp: 465, discountOnMrp: 63, couponDiscount: 30, membershipDiscount: 0, defaultGst: 12 },
    ...{ delivery: 40, totalAmountToPaid: 412, payment: { completed: false } },
    ...fields,
  };
  const order = stored as Order;
  const changed = { ...order, ...changePieces(order, { 0: 99, 1: pieces }) };
  const { totalMrp, discountOnMrp, couponDiscount, membershipDiscount, unavailablePrice = 0 } = changed;
  expect(changed).toMatchObject(expected);
  const discounts = discountOnMrp + couponDiscount + membershipDiscount;
  expect(roundMoney(totalMrp - discounts + 40 - unavailablePrice)).toBe(changed.totalAmountToPaid);
});
