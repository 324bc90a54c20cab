import { applyRowEdits, findRowEdits } from '#domain/cloud/row-edits';
import { filterValues, MAX_FILTER_VALUES } from '#domain/filter/filter';
import type { Product } from '#domain/product/product';
import type { ProductChanges } from '#domain/product/product-changes';
import { isText, listOf, mapOf } from '#backend/engine/access/validators';
import type { Updated } from '#backend/engine/store/change';

type Filters = NonNullable<Product['filters']>;

export const isFilters = mapOf(listOf(isText, MAX_FILTER_VALUES)) as (value: unknown) => value is Filters;

/** Applies the edits of a product's filter values to the stored ones, which others may have changed since they were loaded. */
export function mergeFilters({ before, after }: Updated<Product>): void {
  const changes: ProductChanges = after;
  const { loadedFilters: loaded, filters: edited } = changes;
  delete changes.loadedFilters;
  // Malformed input is left for the validators to reject.
  if (!isFilters(loaded) || !isFilters(edited)) return;
  const stored = before.filters ?? {};
  const names = new Set([...Object.keys(stored), ...Object.keys(edited)]);
  const merged = [...names].map(name => {
    const [current, previous, chosen] = [stored, loaded, edited].map(filters => filterValues(filters, name));
    const values = applyRowEdits(current ?? [], [], findRowEdits(previous ?? [], chosen ?? [])) as string[];
    // A filter can be chosen without a value, until somebody removes it.
    const isChosen = chosen !== undefined && (current !== undefined || previous === undefined);
    return { name, values, isChosen };
  });
  after.filters = Object.fromEntries(
    merged
      .filter(({ values, isChosen }) => isChosen || values.length)
      .map(({ name, values }) => [name, values]),
  );
}
