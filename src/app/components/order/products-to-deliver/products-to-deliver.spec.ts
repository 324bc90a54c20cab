import { expect, it } from 'vitest';
import { markUnavailable } from '#domain/order/edit-order';
import type { OrderLine } from '#domain/order/order-line';
import type { Order } from '#domain/order/order';
import type { WithId } from '#domain/cloud/values';
import { applyVendorStatus, toVendorOrderView } from '#domain/vendor/vendor-order';
import { productsQuantityPerOrder } from './products-to-deliver.ts';

const line = (productId: string, quantity: number, fields: object = {}) =>
  ({ productId, name: productId, quantity, price: 10, ...fields }) as OrderLine;
const order = (orderId: number, products: OrderLine[]) =>
  ({ id: `o${orderId}`, orderId, status: 'Confirmed', payment: {}, products }) as unknown as WithId<Order>;

it('gives a product one row with an entry per line, and leaves out memberships', () => {
  const rows = productsQuantityPerOrder(
    [
      order(8, [line('rice', 2, { pack: { weight: '1 kg' } }), line('', 1, { orderType: 'membership' })]),
      order(7, [line('tea', 1, { color: { name: 'Green' } }), line('rice', 3, { pack: { weight: '5 kg' } })]),
    ],
    'shop',
  );
  expect(rows).toMatchObject([
    {
      name: 'rice',
      totalQuantity: 5,
      quantityPerOrder: [
        { orderId: 8, quantity: 2, weight: '1 kg' },
        { orderId: 7, quantity: 3, weight: '5 kg' },
      ],
    },
    {
      name: 'tea',
      color: 'Green',
      totalQuantity: 1,
      quantityPerOrder: [{ orderId: 7, quantity: 1, weight: null }],
    },
  ]);
});

const vendorId = 'vera';
const ordered = order(7, [line('tea', 2), line('rice', 3, { vendorId }), line('dal', 4, { vendorId })]);
const report = (...changes: Parameters<typeof applyVendorStatus>[2][]) =>
  changes.reduce(
    (current, change) => ({ ...current, ...applyVendorStatus(current, vendorId, change) }),
    ordered,
  );

it.each<[what: string, order: WithId<Order>, forStaff: string, forVendor: string]>([
  ['nothing has happened', ordered, 'tea 2, rice 3, dal 4', 'rice 3, dal 4'],
  [
    'staff marked items unavailable',
    { ...ordered, ...markUnavailable(ordered, { 0: 2, 2: 1 }) },
    'rice 3, dal 3',
    'rice 3, dal 3',
  ],
  [
    'staff changed the number of pieces',
    order(7, [
      line('eggs', 3, { vendorId, totalPieces: 30, pack: { weight: '6 pcs', variantType: 'pieces' } }),
    ]),
    'eggs 5',
    'eggs 5',
  ],
  ['the vendor cancelled', report({ status: 'cancelled' }), 'tea 2', ''],
  [
    'the vendor can supply only a part',
    report({ status: 'prepared', unavailable: { 1: 2 } }),
    'tea 2, rice 1, dal 4',
    'rice 1, dal 4',
  ],
  [
    'the vendor dispatched',
    report({ status: 'prepared' }, { status: 'dispatched' }),
    'tea 2, rice 3, dal 4',
    '',
  ],
  [
    "the customer's payment failed",
    {
      ...ordered,
      status: 'Pending',
      payment: { completed: false, mode: null, details: null, status: 'failed' },
    },
    '',
    '',
  ],
  ['the order was dispatched', { ...ordered, status: 'Dispatched' }, '', ''],
])('lists what is left to deliver after %s', (_, order, forStaff, forVendor) => {
  const list = (view: WithId<Order>, by: 'shop' | 'vendor') =>
    productsQuantityPerOrder([view], by)
      .map(({ name, totalQuantity }) => `${name} ${totalQuantity}`)
      .join(', ');
  expect([list(order, 'shop'), list(toVendorOrderView(order, vendorId), 'vendor')]).toEqual([
    forStaff,
    forVendor,
  ]);
});
