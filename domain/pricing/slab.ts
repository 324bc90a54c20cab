import type { PriceSlab, Product } from '../product/product.ts';
import { readNumber } from './read-number.ts';

type SlabProduct = Pick<Product, 'isPriceList' | 'priceSlabs'>;

/** Returns the first price slab (volume tier) that matches the quantity. `weight` identifies the pack, if any. */
export const findPriceSlab = (
  product: SlabProduct,
  quantity: number,
  weight?: string,
): PriceSlab | undefined =>
  activePriceSlabs(product, weight).find(({ qty: [from, to] }) => from <= quantity && quantity <= to);

/** Leaves out the slabs whose price was cleared, which would cost nothing. */
export function activePriceSlabs(
  { isPriceList, priceSlabs }: SlabProduct,
  weight = '',
): readonly PriceSlab[] {
  if (!priceSlabs?.active) return [];
  const { singleSlabs, variantSlabs = {} } = priceSlabs;
  // Staff and vendors can name a pack "constructor".
  const packSlabs = Object.hasOwn(variantSlabs, weight) ? variantSlabs[weight] : undefined;
  const slabs = (isPriceList ? packSlabs : singleSlabs) ?? [];
  return slabs.filter(({ price }) => readNumber(price) !== undefined);
}
