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
const plan = line({ orderType: 'membership' });
const soldOut = line({ totalQty: '0' });
const open = { isClosed: false, minOrderAmount: 0, maxOrderAmount: 0 };

it.each<[string, CartItem[], Partial<OrderLimits>, CheckoutIssue['why'] | undefined]>([
  [
    'exactly the least and the most that the shop takes',
    [line()],
    { minOrderAmount: 100, maxOrderAmount: 100 },
    undefined,
  ],
  ['less than the shop takes', [line(), soldOut], { minOrderAmount: 101 }, 'order-too-small'],
  ['a membership alone, however cheap', [plan], { minOrderAmount: 500 }, undefined],
  ['two memberships, before anything else', [plan, plan], { minOrderAmount: 500 }, 'too-many-memberships'],
  ['more than the shop takes', [line({ quantity: 2 })], { maxOrderAmount: 199 }, 'order-too-large'],
  ['a closed shop', [line()], { isClosed: true }, 'closed'],
  ['something that is sold out', [soldOut], {}, 'unavailable'],
  ['something that is sold on without stock', [line({ totalQty: '0', stopWhenNoQty: false })], {}, undefined],
  ['fewer than one can order', [line({ minQty: 3 })], {}, 'below-minimum-quantity'],
  ['more than one person gets', [line({ quantity: 4, maxQty: 3 })], {}, 'above-stock'],
  ['more than are there', [line({ quantity: 7, totalQty: '5' })], {}, 'above-stock'],
])('%s', (_, lines, limits, why) => expect(checkoutIssue(lines, { ...open, ...limits })?.why).toBe(why));
