import type { PriceListEntry, Product } from './product.ts';

/** Finds a pack by its name, or by one that it had before. Carts, orders and offers keep the name that they were made with. */
export const findPack = (
  { priceList = [] }: Pick<Product, 'priceList'>,
  name: string | undefined,
): PriceListEntry | undefined =>
  priceList.find(({ weight }) => weight === name) ??
  priceList.find(({ formerNames }) => name !== undefined && formerNames?.includes(name));
