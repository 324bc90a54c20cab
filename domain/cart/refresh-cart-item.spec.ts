import { expect, it } from 'vitest';
import { packWith, productWith } from '#testing/product';
import type { PricingContext } from '../pricing/pricing-context.ts';
import type { PriceListEntry, Product } from '../product/product.ts';
import { createCartItem } from './create-cart-item.ts';
import { refreshCartItem } from './refresh-cart-item.ts';

const pricing: PricingContext = {
  uid: 'asha',
  isRetailer: false,
  RFQFeature: true,
  at: new Date(),
  timeZone: 'Asia/Kolkata',
};
const pack = packWith({ weight: '1 kg' });
const quotation: Partial<Product> = { productType: 'quotation' };
const nulls = { prodDesc: null, priceList: null } as unknown as Partial<Product>;
const inPacks: Partial<Product> = { isPriceList: true, priceList: [pack] };
const noPrice = { price: undefined, discountedPrice: null } as unknown as PriceListEntry;
const unpriced = packWith({ ...noPrice, weight: '1 kg' });
const slabsFrom = (from: number): Partial<Product> => ({
  priceList: [unpriced],
  priceSlabs: { active: true, variantSlabs: { '1 kg': [{ qty: [from, 9], price: 80, mrp: 0 }] } },
});

it.each<[string, Partial<Product>, Partial<Product>, boolean]>([
  ['the pack still exists', inPacks, inPacks, true],
  [
    'the pack has a new name',
    inPacks,
    { ...inPacks, priceList: [packWith({ weight: '1000 g', formerNames: ['1 kg'] })] },
    true,
  ],
  ['the pack was removed', inPacks, { ...inPacks, priceList: [packWith()] }, false],
  ['the pack has no price', inPacks, { ...inPacks, priceList: [unpriced] }, false],
  ['another pack has no price', inPacks, { ...inPacks, priceList: [pack, packWith(noPrice)] }, true],
  ['the pack has only a price for larger quantities', inPacks, { ...inPacks, ...slabsFrom(2) }, false],
  ['the pack has only a price for this quantity', inPacks, { ...inPacks, ...slabsFrom(1) }, true],
  ['the product is no longer sold in packs', inPacks, {}, false],
  ['the product is now sold only in packs', {}, inPacks, false],
  ['the product is still sold by quotation', quotation, quotation, true],
  ['the product is now sold by quotation', {}, quotation, false],
  ['the product is no longer sold by quotation', quotation, {}, false],
  ['its description and price list are null, as after an import', nulls, nulls, true],
  ['the product has no price', {}, { prodPrice: null, discountedPrice: null }, false],
  ['the product has only a discounted price', {}, { prodPrice: null, discountedPrice: 5 }, true],
  ['the product has no price and no discount', {}, { prodPrice: null, discountedPrice: 0 }, false],
])('updates the availability when %s', (_, before, after, isAvailable) => {
  const entry = before.priceList?.[0];
  const line = createCartItem({ id: 'rice', ...productWith(before) }, { entry }, pricing);
  expect(refreshCartItem(line, productWith(after), pricing).status).toBe(isAvailable);
});

it('sells no quotation product without a price while the shop takes no requests for quotation', () => {
  const line = createCartItem({ id: 'rice', ...productWith({}) }, {}, pricing);
  const unpriced = productWith({ ...quotation, ...({ prodPrice: null, discountedPrice: 0 } as object) });
  expect(refreshCartItem(line, unpriced, { ...pricing, RFQFeature: false }).status).toBe(false);
});

it('follows a product to another vendor, who may deliver only on their own', () => {
  const line = createCartItem({ id: 'rice', ...productWith({ vendorId: 'vera' }) }, {}, pricing);
  expect(refreshCartItem(line, productWith({ vendorId: 'victor' }), pricing).vendorId).toBe('victor');
});
