import type { PriceSlab, Product } from '../product/product.ts';

type SlabProduct = Pick<Product, 'isPriceList' | 'priceSlabs'>;

/** Returns the first price slab (volume tier) that matches the quantity. `weight` identifies the pack, if any. */
export const findPriceSlab = (
  product: SlabProduct,
  quantity: number,
  weight?: string,
): PriceSlab | undefined =>
  activePriceSlabs(product, weight).find(({ qty: [from, to] }) => from <= quantity && quantity <= to);

export function activePriceSlabs(
  { isPriceList, priceSlabs }: SlabProduct,
  weight = '',
): readonly PriceSlab[] {
  if (!priceSlabs?.active) return [];
  const { singleSlabs, variantSlabs = {} } = priceSlabs;
  // Staff and vendors can name a pack "constructor".
  const packSlabs = Object.hasOwn(variantSlabs, weight) ? variantSlabs[weight] : undefined;
  return (isPriceList ? packSlabs : singleSlabs) ?? [];
}
