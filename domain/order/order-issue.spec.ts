import { expect, it } from 'vitest';
import type { CartItem } from '../cart/cart-item.ts';
import { findOrderIssue, type OrderDraft } from './order-issue.ts';

const line = { productId: 'tea', status: true, totalQty: '' } as CartItem;
const prawns = { ...line, productId: 'prawns' };
const validOrder: OrderDraft = {
  isClosed: false,
  lines: [line],
  exclusiveVendors: [],
  isPickup: false,
  isDeliverable: true,
  notInRegion: [],
  lacksPincode: false,
  productsPrice: 500,
  isOnlyMembership: false,
  needsSchedule: false,
  hasSchedule: false,
  needsDocument: false,
  documents: 0,
};

it.each<[string, Partial<OrderDraft>, string | undefined]>([
  ['accepts a valid order', {}, undefined],
  ['reports a closed shop first', { isClosed: true, isDeliverable: false }, 'shop-closed'],
  [
    'rejects a sold-out line',
    { lines: [{ ...line, totalQty: '0', stopWhenNoQty: true }] },
    'not-enough-left',
  ],
  [
    'rejects the products of an exclusive vendor together with others',
    { lines: [line, { ...line, vendorId: 'spices' }], exclusiveVendors: ['spices'] },
    'exclusive-vendor',
  ],
  [
    'reports an undeliverable address before any amount limit',
    { isDeliverable: false, minOrderAmount: 900 },
    'not-deliverable',
  ],
  [
    'rejects a product that the region of the address does not have',
    { lines: [line, prawns], notInRegion: ['prawns'], minOrderAmount: 900 },
    'not-in-region',
  ],
  [
    'reports an undeliverable address if its region has none of the products',
    { lines: [prawns], notInRegion: ['prawns'] },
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
  ['rejects a missing delivery time', { needsSchedule: true }, 'no-schedule'],
  ['accepts a chosen delivery time', { needsSchedule: true, hasSchedule: true }, undefined],
  [
    'exempts a pickup from the delivery area and its minimum',
    { isPickup: true, isDeliverable: false, lines: [prawns], notInRegion: ['prawns'], minPincodeAmnt: 900 },
    undefined,
  ],
  ["holds a pickup to the shop's minimum", { isPickup: true, minOrderAmount: 900 }, 'too-small'],
  [
    "reports the pincode's minimum before a missing document",
    { minPincodeAmnt: 501, needsDocument: true },
    'too-small-for-pincode',
  ],
  ['rejects a missing document', { needsDocument: true }, 'no-document'],
  ['accepts an attached document', { needsDocument: true, documents: 1 }, undefined],
])('%s', (_, order, reason) => expect(findOrderIssue({ ...validOrder, ...order })?.reason).toBe(reason));
