import type { PriceListEntry, Product } from '../product/product.ts';

/** Parses the number of pieces in a pack: 6 for both "6" and "6 pcs". */
export const piecesPerPack = (weight: string): number => Math.max(Number.parseInt(weight, 10) || 1, 1);

/** The multiplier for an entry's prices. Entries of the type "pieces" are priced per piece. */
export const unitsPerEntry = (
  { variantType }: Pick<Product, 'variantType'>,
  { weight }: Pick<PriceListEntry, 'weight'>,
): number => (variantType === 'pieces' ? piecesPerPack(weight) : 1);

/** An entry's display name: "500 g". For "pieces", its `name` if it has one. */
export const packName = (
  { variantType }: Pick<Product, 'variantType'>,
  { name, weight }: Pick<PriceListEntry, 'name' | 'weight'>,
): string => (variantType === 'pieces' && name) || weight;
