import type { PriceListEntry, Product } from '../product/product.ts';

/** How many pieces are in a pack: 6 in "6" and in "6 pcs". */
export const piecesIn = (weight: string): number => Math.max(Number.parseInt(weight, 10) || 1, 1);

/** By how much an entry's prices are multiplied: "pieces" have the price of one. */
export const unitsIn = (
  { variantType }: Pick<Product, 'variantType'>,
  { weight }: Pick<PriceListEntry, 'weight'>,
): number => (variantType === 'pieces' ? piecesIn(weight) : 1);

/** How an entry is called: "500 g"; of "pieces" by its name, when it has one. */
export const packName = (
  { variantType }: Pick<Product, 'variantType'>,
  { name, weight }: Pick<PriceListEntry, 'name' | 'weight'>,
): string => (variantType === 'pieces' && name) || weight;
