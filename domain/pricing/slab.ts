import type { PriceSlab, Product } from '../product/product.ts';

/** The price for this many, by the `weight` of the pack where there are packs. The first slab that fits counts. */
export function slabFor(
  { isPriceList, priceSlabs }: Pick<Product, 'isPriceList' | 'priceSlabs'>,
  quantity: number,
  weight = '',
): PriceSlab | undefined {
  if (!priceSlabs?.active) return undefined;
  const slabs = isPriceList ? priceSlabs.variantSlabs?.[weight] : priceSlabs.singleSlabs;
  return slabs?.find(({ qty: [from, to] }) => from <= quantity && quantity <= to);
}
