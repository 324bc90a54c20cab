import { expect, it } from 'vitest';
import { calculatePriceDetails, findUnderpricedLine, suppliedResale } from './resale.ts';

const lines = [
  { price: 100, gst: 18, quantity: 2 },
  // The price of a "pieces" line is its total, and the pack has the unit price.
  { price: 1000, gst: 0, quantity: 4, pack: { variantType: 'pieces', weight: '5', price: 250 } },
];

it('calculates the tax contained in the resale prices, the totals and the profit', () => {
  const { products, priceDetails } = calculatePriceDetails(lines, [118, 250]);
  expect(products[0]!.gstObj).toEqual({ value: 18, total: 36, cgst: 9, sgst: 9, igst: 18 });
  expect(priceDetails).toEqual({ subtotal: 1200, gst: 36, resaleAt: 1236, purchasedAt: 1200, profit: 36 });
});

it('counts only what was sold on', () => {
  const { products, priceDetails } = suppliedResale(calculatePriceDetails(lines, [118, 260]), [0, 3]);
  expect(products.map(({ quantity }) => quantity)).toEqual([0, 3]);
  expect(priceDetails).toEqual({ subtotal: 780, gst: 0, resaleAt: 780, purchasedAt: 750, profit: 30 });
});

it.each([
  [[100, 250], -1],
  [[99, 250], 0],
  [[99, 249], 1],
])('finds the last line sold at a loss at the prices %j', (prices, index) => {
  expect(findUnderpricedLine(calculatePriceDetails(lines, prices))).toBe(index);
});

it('accepts the purchase price as it is shown, without the decimals that a discount has left', () => {
  const discounted = [{ price: 101.9915, gst: 0, quantity: 1 }];
  const findAt = (price: number) => findUnderpricedLine(calculatePriceDetails(discounted, [price]));
  expect([findAt(101.99), findAt(101.98)]).toEqual([-1, 0]);
});
