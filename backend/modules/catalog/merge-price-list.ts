import { isDeepStrictEqual } from 'node:util';
import { summarizePrices } from '#domain/pricing/summarize-prices';
import { findPack } from '#domain/product/find-pack';
import type { PriceListEntry, Product } from '#domain/product/product';
import type { ProductChanges, SubmittedEntry } from '#domain/product/product-changes';
import type { Created, Updated } from '#backend/engine/store/change';
import { isText, listOf, objectWith } from '#backend/engine/access/validators';

const isEdit = objectWith({ of: isText, fields: listOf(isText) });

/**
 * Applies the edits of a submitted price list to the stored one, which sales and other staff change while the editor is
 * open. Returns the new name of each renamed entry by its stored one.
 */
export function mergePriceList({ before, after }: Updated<Product>): ReadonlyMap<string, string> {
  const newNames = new Map<string, string>();
  const loadedNames = takeLoadedEntries(after);
  // Malformed input is left for the validators to reject.
  if (!Array.isArray(after.priceList)) return newNames;
  const stored = before.priceList ?? [];

  after.priceList = after.priceList.flatMap((submitted: SubmittedEntry) => {
    if (!isEdit(submitted?.edit)) return submitted;
    const { edit, ...entry } = submitted;
    // When a save is repeated, a renamed entry is already stored under its new name.
    const current = findPack(before, edit!.of) ?? findPack(before, entry.weight);
    if (!current) return edit!.fields.length ? entry : []; // deleted meanwhile
    const isEdited = ([name]: [string, unknown]) => edit!.fields.includes(name);
    const merged = Object.fromEntries([
      ...Object.entries(current).filter(field => !isEdited(field)),
      ...Object.entries(entry).filter(isEdited),
    ]) as unknown as PriceListEntry;
    if (merged.weight !== current.weight) newNames.set(current.weight, merged.weight);
    return merged;
  });
  if (!loadedNames) return newNames;

  const isLoaded = ({ weight, formerNames = [] }: PriceListEntry) =>
    [weight, ...formerNames].some(name => loadedNames.includes(name));
  const isListed = ({ weight }: PriceListEntry) => after.priceList!.some(entry => entry?.weight === weight);
  const addedMeanwhile = stored.filter(entry => !isLoaded(entry) && !isListed(entry));
  after.priceList = [...after.priceList, ...addedMeanwhile];
  return newNames;
}

/** Removes `loadedEntries` from a submitted product. */
export function takeLoadedEntries(submitted: Created<Product>['after']): readonly string[] | undefined {
  const changes = submitted as ProductChanges;
  const { loadedEntries } = changes;
  delete changes.loadedEntries;
  return listOf(isText)(loadedEntries) ? loadedEntries : undefined;
}

/** Derives the prices that lists show from the merged entries. The submitted ones are based on the loaded entries. */
export function updatePriceSummary({ before, after }: Updated<Product>): void {
  if (after.isPriceList && !isDeepStrictEqual(before.priceList, after.priceList))
    Object.assign(after, summarizePrices(after));
}
