import { expect, it } from 'vitest';
import type { OrderLine } from './order-line.ts';
import { calculatePriceDetails, findUnderpricedLine, suppliedResale } from './resale.ts';

const lines = [
  { price: 100, gst: 18, quantity: 2 },
  // The price of a "pieces" line is its total.
  { price: 1000, gst: 0, quantity: 4, totalPieces: 20 },
] as OrderLine[];

it('calculates the tax contained in the resale prices, the totals and the profit', () => {
  const { products, priceDetails } = calculatePriceDetails(lines, [118, 250]);
  expect(products[0]!.gstObj).toEqual({ value: 18, total: 36, cgst: 9, sgst: 9, igst: 18 });
  expect(priceDetails).toEqual({ subtotal: 1200, gst: 36, resaleAt: 1236, purchasedAt: 1200, profit: 36 });
});

it('includes the tax that the checkout has added to the purchase price', () => {
  const line = { price: 100, gst: 18, gstExclusive: true, quantity: 2 } as OrderLine;
  const findProfit = (rate: number) =>
    calculatePriceDetails([{ ...line, gstObj: { value: rate, total: 0 } }], [118]).priceDetails.profit;
  // The shop can have charged no tax when the order was placed.
  expect([findProfit(18), findProfit(0)]).toEqual([0, 36]);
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
  const discounted = [{ price: 101.9915, gst: 0, quantity: 1 } as OrderLine];
  const findAt = (price: number) => findUnderpricedLine(calculatePriceDetails(discounted, [price]));
  expect([findAt(101.99), findAt(101.98)]).toEqual([-1, 0]);
});
