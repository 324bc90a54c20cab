import { expect, it } from 'vitest';
import type { PriceListEntry, Product } from '../product/product.ts';
import { withUserPrices } from './display-prices.ts';
import type { PricingContext } from './pricing-context.ts';
import { lowestPrice, summarizePrices } from './summarize-prices.ts';
import { unitPrice } from './unit-price.ts';

const at = new Date('2026-12-28T12:00:00Z');
const day = (date: string) => ({ date, time: date });
const pricing = { uid: 'asha', at, timeZone: 'UTC', isRetailer: false } as PricingContext;

it('takes a discount off the only price that an import has left', () => {
  const priced = { prodPrice: null, discountedPrice: 50, retailDiscount: 10 } as Product;
  const pack = { weight: '1 kg', discountedPrice: 50 } as PriceListEntry;
  const inPacks = { ...priced, isPriceList: true, priceList: [pack] };
  const retailer = { ...pricing, isRetailer: true };
  expect(withUserPrices(priced, retailer).product.discountedPrice).toBe(45);
  expect(withUserPrices(inPacks, retailer).product.priceList![0]!.discountedPrice).toBe(45);
  expect(unitPrice(priced, { quantity: 1 }, retailer).price).toBe(45);
  expect(unitPrice(inPacks, { quantity: 1, entry: pack }, retailer).price).toBe(45);
  const shownPack = withUserPrices(inPacks, retailer).product.priceList![0]!; // product cards order this one
  expect(unitPrice(inPacks, { quantity: 1, entry: shownPack }, retailer).price).toBe(45);
});

it.each([0, 25])(
  'does not take a price that is not known for 0, with a discount of %i percent',
  retailDiscount => {
    const unpriced = { prodPrice: null, discountedPrice: 0, retailDiscount } as Product;
    const priceList = [{ price: null, discountedPrice: null } as unknown as PriceListEntry];
    const retailer = { ...pricing, isRetailer: true };
    expect(withUserPrices(unpriced, retailer).product).toMatchObject({
      prodPrice: null,
      discountedPrice: null,
    });
    const { product } = withUserPrices({ ...unpriced, isPriceList: true, priceList }, retailer);
    expect(product.priceList).toMatchObject([{ price: null, discountedPrice: null }]);
  },
);

it.each([
  ['the lowest price of a pack', [90, 40, 60], 40],
  ['nothing, if a pack is free', [90, 0], 0],
  ['the price of the other packs, if one has no price yet', [null, 90, 60], 60],
])('sorts a product by %s', (_, prices, expected) => {
  const priceList = prices.map(price => ({ price }));
  expect(summarizePrices({ isPriceList: true, priceList }).discountedPrice).toBe(expected);
});

it.each([
  ['not known before it has been entered', { prodPrice: null, discountedPrice: 0 }, undefined],
  [
    'not known before that of any pack',
    { isPriceList: true, prodPrice: 60, priceList: [{ price: null }] },
    undefined,
  ],
  ['the list price, if there is no discount', { prodPrice: 60, discountedPrice: 0 }, 60],
])('tells staff that the price is %s', (_, prices, expected) => {
  expect(lowestPrice(prices)).toBe(expected);
});

it.each([
  ['the list price, if a stored discount is 0', 0, 0, 100],
  ['the stored discounted price', 80, 0, 80],
  ['the price of a deal', 80, 25, 75],
  ['nothing, if a deal takes off 100%', 80, 100, 0],
])('shows %s', (_, discountedPrice, discount, expected) => {
  const deal = {
    isAllowed: true,
    discount,
    start: day('2026-12-27T00:00:00Z'),
    end: day('2026-12-30T00:00:00Z'),
  };
  const single = { prodPrice: 100, discountedPrice, deal } as Product;
  const packs = {
    isPriceList: true,
    priceList: [{ price: 100, discountedPrice }],
    deal,
  } as unknown as Product;
  expect(withUserPrices(single, pricing).product.discountedPrice).toBe(expected);
  expect(withUserPrices(packs, pricing).product.priceList![0]!.discountedPrice).toBe(expected);
});
