import { expect, it } from 'vitest';
import type { OrderLine } from '#domain/order/order-line';
import { productsQuantityPerOrder } from './products-to-deliver.ts';

const line = (productId: string, quantity: number, fields: object = {}) =>
  ({ productId, name: productId, quantity, ...fields }) as OrderLine;

it('gives a product one row with an entry per line, and leaves out memberships', () => {
  const rows = productsQuantityPerOrder([
    {
      orderId: 8,
      products: [line('rice', 2, { pack: { weight: '1 kg' } }), line('', 1, { orderType: 'membership' })],
    },
    { orderId: 7, products: [line('tea', 1), line('rice', 3, { pack: { weight: '5 kg' } })] },
  ]);
  expect(rows).toMatchObject([
    {
      name: 'rice',
      totalQuantity: 5,
      quantityPerOrder: [
        { orderId: 8, quantity: 2, weight: '1 kg' },
        { orderId: 7, quantity: 3, weight: '5 kg' },
      ],
    },
    { name: 'tea', totalQuantity: 1, quantityPerOrder: [{ orderId: 7, quantity: 1, weight: null }] },
  ]);
});
