import { expect, it } from 'vitest';
import type { WithId } from '../cloud/values.ts';
import type { Order } from '../order/order.ts';
import { toVendorOrderView } from './vendor-order.ts';

const line = (fields: object) => ({ productId: 'tea', vendorId: 'vera', price: 120, quantity: 3, ...fields });

it("narrows an order to the vendor's lines, each once, and totals them", () => {
  const products = [
    line({ vendorId: 'other' }),
    line({}),
    line({ orderType: 'free', price: 0 }),
    line({ orderType: 'subscription' }),
    line({ productId: 'eggs', totalPieces: 36 }),
  ];
  expect(toVendorOrderView({ products } as unknown as WithId<Order>, 'vera')).toMatchObject({
    products: [1, 2, 4].map(index => ({ index, vendorStatus: { status: 'notSet', unavailableQty: 0 } })),
    totalAmountToPaid: 480,
  });
});
