import type { PriceSlab, Product } from '../product/product.ts';

/** Returns the first price slab (volume tier) that matches the quantity. `weight` identifies the pack, if any. */
export function findPriceSlab(
  { isPriceList, priceSlabs }: Pick<Product, 'isPriceList' | 'priceSlabs'>,
  quantity: number,
  weight = '',
): PriceSlab | undefined {
  if (!priceSlabs?.active) return undefined;
  const slabs = isPriceList ? priceSlabs.variantSlabs?.[weight] : priceSlabs.singleSlabs;
  return slabs?.find(({ qty: [from, to] }) => from <= quantity && quantity <= to);
}
