import type { PriceListEntry, Product } from './product.ts';

/** Finds a pack by its current or a former name. Carts, orders and offers keep the name that it had when they were created. */
export const findPack = (
  { priceList }: Pick<Product, 'priceList'>,
  name: string | undefined,
): PriceListEntry | undefined =>
  priceList?.find(({ weight }) => weight === name) ??
  priceList?.find(({ formerNames }) => name !== undefined && formerNames?.includes(name));
