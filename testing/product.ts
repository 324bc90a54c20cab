import type { PriceListEntry, Product } from '#domain/product/product';

const FIXED_DATE = new Date('2027-01-01T08:00:00Z');

/** Builds a product as the admin editor saves it, with the given overrides. */
export const productWith = (fields: Partial<Product> = {}): Product => ({
  prodName: 'Tea',
  nameToSearch: 'tea',
  prodDesc: '<p>First flush</p>',
  prodPrice: 100,
  discountedPrice: 100,
  discount: 0,
  categories: [],
  brands: [],
  status: true,
  createdAt: FIXED_DATE,
  sortedAt: FIXED_DATE,
  ...fields,
});

export const packWith = (fields: Partial<PriceListEntry> = {}): PriceListEntry => ({
  weight: '500 g',
  price: 100,
  discountedPrice: fields.price ?? 100,
  totalQuantity: '',
  ...fields,
});
