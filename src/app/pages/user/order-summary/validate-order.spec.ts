import type { CartItem } from '#domain/cart/cart-item';
import { validateOrder, type OrderDraft } from './validate-order.ts';

const line = { status: true, totalQty: '' } as CartItem;
const validOrder: OrderDraft = {
  isClosed: false,
  lines: [line],
  isDeliverable: true,
  productsPrice: 500,
  isOnlyMembership: false,
  needsSchedule: false,
  schedule: {},
  needsDocument: false,
  documents: 0,
};
const [day, slot] = [new Date(), { start: '09:00 AM', end: '12:00 PM' }];

it.each<[string, Partial<OrderDraft>, string | undefined]>([
  ['accepts a valid order', {}, undefined],
  ['reports a closed shop first', { isClosed: true, isDeliverable: false }, 'shop-closed'],
  [
    'rejects a sold-out line',
    { lines: [{ ...line, totalQty: '0', stopWhenNoQty: true }] },
    'not-enough-left',
  ],
  [
    'reports an undeliverable address before any amount limit',
    { isDeliverable: false, minOrderAmount: 900 },
    'not-deliverable',
  ],
  ['rejects an order below the minimum', { minOrderAmount: 500.01 }, 'too-small'],
  ['rejects an order above the maximum', { maxOrderAmount: 499.99 }, 'too-large'],
  ['accepts an order exactly at the limits', { minOrderAmount: 500, maxOrderAmount: 500 }, undefined],
  [
    'exempts a membership-only order from the minimums',
    { minOrderAmount: 900, minPincodeAmnt: 900, isOnlyMembership: true },
    undefined,
  ],
  ['rejects a day without a slot', { needsSchedule: true, schedule: { day } }, 'no-schedule'],
  ['accepts a day with a slot', { needsSchedule: true, schedule: { day, slot } }, undefined],
  [
    "reports the pincode's minimum before a missing document",
    { minPincodeAmnt: 501, needsDocument: true },
    'too-small-for-pincode',
  ],
  ['rejects a missing document', { needsDocument: true }, 'no-document'],
  ['accepts an attached document', { needsDocument: true, documents: 1 }, undefined],
])('%s', (_, order, reason) => expect(validateOrder({ ...validOrder, ...order })?.reason).toBe(reason));
