import type { Product } from '#domain/product/product';
import type { SubmittedEntry } from '#domain/product/product-changes';
import type { Updated } from '#backend/engine/store/change';

/** Gives each price list entry that has `keepStockOf` the stock that is stored at the time of the write. */
export function preserveStock({ before, after }: Updated<Product>): void {
  // Malformed input is left for the validators to reject.
  if (!Array.isArray(after.priceList)) return;
  const findStored = (name: string) => before.priceList?.find(({ weight }) => weight === name);
  after.priceList = after.priceList.map((submitted: SubmittedEntry) => {
    if (submitted?.keepStockOf === undefined) return submitted;
    const { keepStockOf, ...entry } = submitted;
    // When a save is repeated, a renamed entry is already stored under its new name.
    const { totalQuantity } = findStored(keepStockOf) ?? findStored(entry.weight) ?? entry;
    return { ...entry, totalQuantity };
  });
}
