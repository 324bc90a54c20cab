import { expect, it } from 'vitest';
import type { PriceListEntry } from './product.ts';
import { isSoldOut } from './stock.ts';

const entry = (totalQuantity: string) => ({ weight: '', price: 1, discountedPrice: 1, totalQuantity });
const imported = (totalQuantity: number) => entry(totalQuantity as unknown as string);
const unpriced = { ...entry('5'), price: null, discountedPrice: null } as unknown as PriceListEntry;

it.each<[what: string, stock: Parameters<typeof isSoldOut>[0], expected: boolean]>([
  ['the stock is zero', { stopWhenNoQty: true, productQty: '0' }, true],
  ['the stock is zero and backorders are allowed', { stopWhenNoQty: false, productQty: '0' }, false],
  ['stock is not tracked', { stopWhenNoQty: true, productQty: '' }, false],
  [
    'one pack is left',
    { stopWhenNoQty: true, productQty: '0', isPriceList: true, priceList: [entry('0'), entry('')] },
    false,
  ],
  [
    'no pack is left',
    { stopWhenNoQty: true, productQty: '5', isPriceList: true, priceList: [entry('0'), entry('0')] },
    true,
  ],
  [
    'the stock of its packs was imported as numbers',
    { stopWhenNoQty: true, isPriceList: true, priceList: [imported(0), imported(-2)] },
    true,
  ],
  [
    'the only pack that is left has no price',
    { stopWhenNoQty: true, isPriceList: true, priceList: [entry('0'), unpriced] },
    true,
  ],
  ['its price list is empty', { stopWhenNoQty: true, isPriceList: true, priceList: [] }, false],
])('determines whether a product is sold out when %s', (_, stock, expected) =>
  expect(isSoldOut(stock)).toBe(expected),
);
