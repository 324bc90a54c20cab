import type { CartItem } from '#domain/cart/cart-item';
import { validateOrder, type OrderDraft } from './validate-order.ts';

const line = { status: true, totalQty: '' } as CartItem;
const ready: OrderDraft = {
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
  ['nothing', {}, undefined],
  [
    'a line that is sold out',
    { lines: [{ ...line, totalQty: '0', stopWhenNoQty: true }] },
    'not-enough-left',
  ],
  [
    'an address that is too far, before all amounts',
    { isDeliverable: false, minOrderAmount: 900 },
    'not-deliverable',
  ],
  ['less than the shop takes', { minOrderAmount: 500.01 }, 'too-small'],
  ['more than it takes', { maxOrderAmount: 499.99 }, 'too-large'],
  ['the limits themselves', { minOrderAmount: 500, maxOrderAmount: 500 }, undefined],
  [
    'too little for a membership alone',
    { minOrderAmount: 900, minPincodeAmnt: 900, isOnlyMembership: true },
    undefined,
  ],
  ['a day without a slot', { needsSchedule: true, schedule: { day } }, 'no-schedule'],
  ['a day and a slot', { needsSchedule: true, schedule: { day, slot } }, undefined],
  [
    'too little for the pincode, before a document',
    { minPincodeAmnt: 501, needsDocument: true },
    'too-small-for-pincode',
  ],
  ['a missing document', { needsDocument: true }, 'no-document'],
  ['a document', { needsDocument: true, documents: 1 }, undefined],
])('%s', (_, order, why) => expect(validateOrder({ ...ready, ...order })?.why).toBe(why));
