import { isDeepStrictEqual } from 'node:util';
import { summarizePrices } from '#domain/pricing/summarize-prices';
import type { Product } from '#domain/product/product';
import type { Created, Updated } from '#backend/engine/store/change';

type Requirement = (product: Partial<Product>) => unknown;

const requirements: readonly Requirement[] = [
  ({ prodName }) => prodName?.trim(),
  ({ prodDesc }) => prodDesc?.trim(),
  ({ categories, brands }) => categories?.length || brands?.length,
];

const priceFields = ['isPriceList', 'prodPrice', 'discountedPrice', 'discount', 'priceList'] as const;

/**
 * Derives the fields that lists sort by, with which a vendor could otherwise get to the top of every list. Returns false
 * if the write leaves out or removes a required field. Call it after the field types have been validated.
 */
export function completeVendorProduct(
  { before, after }: Created<Product> | Updated<Product>,
  now: Date,
): boolean {
  if (requirements.some(isMet => !isMet(after) && (!before || isMet(before)))) return false;
  if (!before) after.sortedAt = now;
  after.nameToSearch = after.prodName.toLowerCase();
  if (priceFields.some(name => !isDeepStrictEqual(before?.[name], after[name])))
    Object.assign(after, summarizePrices(after));
  return true;
}
