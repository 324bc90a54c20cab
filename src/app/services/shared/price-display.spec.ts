import { TestBed } from '@angular/core/testing';
import type { Product } from '#domain/product/product';
import { PriceDisplay } from './price-display.ts';

const slab = { qty: [2, 9], price: 8, mrp: 10 };
const cleared = { ...slab, price: '' };

it.each<[what: string, product: object, expected: boolean]>([
  ['a single price with slabs', { priceSlabs: { active: true, singleSlabs: [slab] } }, true],
  ['slabs that are switched off', { priceSlabs: { active: false, singleSlabs: [slab] } }, false],
  ['slabs whose prices were cleared', { priceSlabs: { active: true, singleSlabs: [cleared] } }, false],
  [
    'packs of which one has slabs',
    { isPriceList: true, priceSlabs: { active: true, variantSlabs: { '1 kg': [], '5 kg': [slab] } } },
    true,
  ],
])('offers the table of slab prices only if it has rows: %s', (_, product, expected) => {
  expect(TestBed.inject(PriceDisplay).isPriceSlabsAvailable(product as Product)).toBe(expected);
});
