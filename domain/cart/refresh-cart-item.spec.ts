import { expect, it } from 'vitest';
import { packWith, productWith } from '#testing/product';
import type { PricingContext } from '../pricing/pricing-context.ts';
import type { Product } from '../product/product.ts';
import { createCartItem } from './create-cart-item.ts';
import { refreshCartItem } from './refresh-cart-item.ts';

const buyer: PricingContext = { uid: 'asha', isRetailer: false, at: new Date(), timeZone: 'Asia/Kolkata' };
const pack = packWith({ weight: '1 kg' });
const inPacks: Partial<Product> = { isPriceList: true, priceList: [pack] };

it.each<[string, Partial<Product>, Partial<Product>, boolean]>([
  ['a pack that is still there', inPacks, inPacks, true],
  ['a pack that the shop has given up', inPacks, { ...inPacks, priceList: [packWith()] }, false],
  ['a pack of what is sold by itself now', inPacks, {}, false],
  ['something that is sold in packs now', {}, inPacks, false],
])('can still be ordered or not: %s', (_, before, now, isThere) => {
  const entry = before.priceList?.[0];
  const line = createCartItem({ id: 'rice', ...productWith(before) }, { entry }, buyer);
  expect(refreshCartItem(line, productWith(now), buyer).status).toBe(isThere);
});
