import type { PriceSlab, Product } from '../product/product.ts';

/** Returns the first price slab (volume tier) that matches the quantity. `weight` identifies the pack, if any. */
export function findPriceSlab(
  { isPriceList, priceSlabs }: Pick<Product, 'isPriceList' | 'priceSlabs'>,
  quantity: number,
  weight = '',
): PriceSlab | undefined {
  if (!priceSlabs?.active) return undefined;
  const { singleSlabs, variantSlabs = {} } = priceSlabs;
  // Staff and vendors can name a pack "constructor".
  const packSlabs = Object.hasOwn(variantSlabs, weight) ? variantSlabs[weight] : undefined;
  const slabs = isPriceList ? packSlabs : singleSlabs;
  return slabs?.find(({ qty: [from, to] }) => from <= quantity && quantity <= to);
}
