import { expect, it } from 'vitest';
import type { CartItem } from './cart-item.ts';
import { checkoutIssue, type CheckoutIssue, type OrderLimits } from './checkout-issue.ts';

const line = (fields: Partial<CartItem> = {}) =>
  ({
    price: 100,
    quantity: 1,
    minQty: 1,
    totalQty: '',
    stopWhenNoQty: true,
    status: true,
    ...fields,
  }) as CartItem;
const membership = line({ orderType: 'membership' });
const soldOut = line({ totalQty: '0' });
const noLimits = { isClosed: false, minOrderAmount: 0, maxOrderAmount: 0, exclusiveVendors: [] };

it.each<[string, CartItem[], Partial<OrderLimits>, CheckoutIssue['reason'] | undefined]>([
  [
    'accepts a total equal to the minimum and the maximum',
    [line()],
    { minOrderAmount: 100, maxOrderAmount: 100 },
    undefined,
  ],
  [
    'accepts a total that reaches the minimum only when it is rounded',
    [line({ price: 9.99, quantity: 3 }), line({ price: 19.9, quantity: 3 }), line({ price: 33.33 })],
    { minOrderAmount: 123 },
    undefined,
  ],
  ['rejects a total below the minimum', [line(), soldOut], { minOrderAmount: 101 }, 'order-too-small'],
  ['exempts a membership-only order from the minimum', [membership], { minOrderAmount: 500 }, undefined],
  [
    'reports two memberships before the minimum',
    [membership, membership],
    { minOrderAmount: 500 },
    'too-many-memberships',
  ],
  ['rejects a total above the maximum', [line({ quantity: 2 })], { maxOrderAmount: 199 }, 'order-too-large'],
  ['rejects an order while the shop is closed', [line()], { isClosed: true }, 'closed'],
  [
    'rejects an exclusive vendor together with others',
    [line({ vendorId: 'spices' }), line({ vendorId: '' })],
    { exclusiveVendors: ['spices'] },
    'exclusive-vendor',
  ],
  ['rejects a sold-out product', [soldOut], {}, 'unavailable'],
  [
    'accepts a product that allows backorders',
    [line({ totalQty: '0', stopWhenNoQty: false })],
    {},
    undefined,
  ],
  ['rejects a quantity below the minimum', [line({ minQty: 3 })], {}, 'below-minimum-quantity'],
  ['rejects a quantity above the maximum', [line({ quantity: 4, maxQty: 3 })], {}, 'above-stock'],
  ['rejects a quantity above the stock', [line({ quantity: 7, totalQty: '5' })], {}, 'above-stock'],
  [
    'adds up a product that two devices have put into the cart',
    [line({ productId: 'tea', quantity: 3, maxQty: 5 }), line({ productId: 'tea', quantity: 3, maxQty: 5 })],
    {},
    'above-stock',
  ],
])('%s', (_, lines, limits, reason) =>
  expect(checkoutIssue(lines, { ...noLimits, ...limits })?.reason).toBe(reason),
);
