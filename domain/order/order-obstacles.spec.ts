import { expect, it } from 'vitest';
import type { ManagedSlot } from '../delivery/delivery-settings.ts';
import type { Product } from '../product/product.ts';
import { findOrderObstacles, type OrderObstacles, type ShopNow } from './order-obstacles.ts';
import type { VendorLineStatus } from './order-line.ts';
import type { Order } from './order.ts';

const [now, timeZone] = [new Date('2026-12-21T10:00Z'), 'UTC'];
const [today, tomorrow] = [new Date('2026-12-21T12:00Z'), new Date('2026-12-22T12:00Z')];
const slot = { start: '08:00 AM', end: '10:00 AM' };
const later = { start: '10:00 AM', end: '11:00 AM' };
const night = { start: '10:00 PM', end: '01:00 AM' };
const line = { name: 'Milk', productId: 'milk', quantity: 2, price: 20 };
const ofVendor = (status: VendorLineStatus) => {
  const vendorStatus = { id: 'vera', status, unavailableQty: 0 };
  return { products: [{ ...line, vendorId: 'vera', vendorStatus }] } as unknown as Partial<Order>;
};
/** One of the two units was sold to others while the payment had failed. */
const sold = (units: number) => {
  const item = { product: 'products/milk', pack: '' } as const;
  return { stock: [{ ...item, units }], soldOut: [{ ...item, units: 1 }] } as unknown as Order['ledger'];
};
const unfundedDay = {
  totalAmountToPaid: 30,
  subscription: { id: 'milk', purchaseOrderId: 'order', funded: 10 },
};
const managed = (...slots: Partial<ManagedSlot>[]) => ({ daySlots: { slots } }) as Partial<ShopNow>;
const product = (fields?: Partial<Product>) => ({
  findProduct: () => fields && ({ status: true, stopWhenNoQty: true, ...fields } as Product),
});

it.each<[string, Partial<Order>, Partial<ShopNow>, OrderObstacles]>([
  ['a paid order', {}, {}, {}],
  ['an order in cash', { payment: { completed: false, mode: 'cash', details: null } }, {}, {}],
  [
    'a confirmed order that is not paid',
    { payment: { completed: false, mode: null, details: null } },
    {},
    { money: 'unpaid' },
  ],
  [
    'a confirmed order whose customer has sent a proof that did not count',
    { payment: { completed: false, mode: null, details: null }, claim: { amount: 40 } as Order['claim'] },
    {},
    { money: 'claimed' },
  ],
  [
    'a confirmed order that costs nothing',
    { payment: { completed: false, mode: null, details: null }, totalAmountToPaid: 0 },
    {},
    {},
  ],
  [
    "a subscription's day whose purchase is not paid",
    { ...unfundedDay, payment: { completed: true, mode: null, details: null } },
    {},
    { money: 'unpaid' },
  ],
  [
    "a subscription's day whose purchase is due in cash",
    { ...unfundedDay, payment: { completed: true, mode: 'cash', details: null } },
    {},
    {},
  ],
  [
    'items of a vendor who was switched off',
    ofVendor('notSet'),
    { isVendorActive: () => false },
    { supply: 'vendorInactive' },
  ],
  ['items that the vendor handed over before', ofVendor('dispatched'), { isVendorActive: () => false }, {}],
  ['items that others have bought', { status: 'Pending', ledger: sold(1) }, {}, { supply: 'sold' }],
  [
    'items that others have bought, and that staff have marked as missing',
    { status: 'Pending', ledger: sold(1), unavailable: { 0: 1 } },
    {},
    {},
  ],
  ['items that were in stock again when staff confirmed the order', { ledger: sold(2) }, {}, {}],
  [
    'an order that awaits its payment',
    { status: 'Pending', payment: { completed: false, mode: null, details: null } },
    {},
    {},
  ],
  ['a time that ends now', { scheduledDate: today, scheduledTime: slot }, {}, { time: 'passed' }],
  ['a time that has not ended', { scheduledDate: today, scheduledTime: later }, {}, {}],
  ['a time until after midnight', { scheduledDate: today, scheduledTime: night }, {}, {}],
  ['any time today', { scheduledDate: today }, {}, {}],
  ['any time yesterday', { scheduledDate: new Date('2026-12-20T12:00Z') }, {}, { time: 'passed' }],
  [
    'a promise of two hours, two hours ago',
    { createdAt: new Date('2026-12-21T08:00Z'), instantDelivery: { selected: true, time: '2 hrs' } },
    {},
    { time: 'passed' },
  ],
  [
    'a promise of 30 minutes, 29 minutes ago',
    { createdAt: new Date('2026-12-21T09:31Z'), instantDelivery: { selected: true, time: '30 mins' } },
    {},
    {},
  ],
  [
    'an estimated day that is over',
    { createdAt: new Date('2026-12-18T08:00Z'), estimatedDeliveryTime: 'Sunday, December 20' },
    {},
    { time: 'passed' },
  ],
  [
    'a time that was closed later',
    { scheduledDate: tomorrow, scheduledTime: slot },
    managed({ ...slot, active: false }, { ...later, active: true }),
    { time: 'closed' },
  ],
  [
    'a time that is full with this order',
    { scheduledDate: tomorrow, scheduledTime: slot },
    managed({ ...slot, active: true, orderLimit: 1, orderCreated: 1 }),
    {},
  ],
  [
    'a day that was closed later',
    { scheduledDate: tomorrow },
    managed({ ...slot, active: false }),
    { time: 'closed' },
  ],
  [
    'a time that had passed when the goods left',
    { status: 'Dispatched', scheduledDate: today, scheduledTime: slot },
    {},
    {},
  ],
  ['enough stock', {}, product({ productQty: '2' }), {}],
  ['too little stock', {}, product({ productQty: '1' }), { supply: 'withdrawn' }],
  [
    'too little stock, but one is marked as missing',
    { unavailable: { 0: 1 } },
    product({ productQty: '1' }),
    {},
  ],
  ['a product that is off sale', {}, product({ status: false }), { supply: 'withdrawn' }],
  ['a deleted product', {}, product(), { supply: 'deleted' }],
])('%s', (_, order, shop, obstacles) =>
  expect(
    findOrderObstacles(
      {
        status: 'Confirmed',
        createdAt: now,
        products: [line],
        storePickupObj: {},
        payment: { completed: true, mode: 'wallet', details: null },
        ...order,
      } as Order,
      { now, timeZone, ...shop },
    ),
  ).toEqual(obstacles),
);
