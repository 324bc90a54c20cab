import type { Product } from '../product/product.ts';
import type { ProductSorting } from '../search/product-search.ts';

export const MAX_FILTER_VALUES = 500;

/** A product attribute that customers can filter by, features/filters/list/{id}. */
export interface Filter {
  /** Lowercase. The key of the values in a product's `filters`. */
  name: string;
  active: boolean;
  values: readonly string[];
  /** The categories and brands whose product lists offer the filter. Empty: none. Missing: all. */
  categories?: readonly string[];
  brands?: readonly string[];
}

/** Returns a product's values of a filter, or undefined if it has none. A filter can have any name, also "constructor". */
export const filterValues = (filters: Product['filters'], name: string): readonly string[] | undefined =>
  filters && Object.hasOwn(filters, name) ? filters[name] : undefined;

/** The customer's selection in the filter sheet. */
export interface AppliedFilters {
  /** Brand ids on a category's product list; category names on a brand's product list. */
  parentFilterObj: { type: 'brands' | 'categories'; ids: readonly string[] };
  priceRange: { lower: number; upper: number };
  discountRange: readonly [from: number, to: number];
  ratingRange: readonly [from: number, to: number];
  adminFilters: readonly CheckedFilter[];
  active: boolean;
  /** The order of the filtered list. */
  sorting?: ProductSorting;
}

/** The result that the filter sheet returns when it is dismissed. */
export type ShopFilterSelection =
  | { clearAll: true }
  | ({ clearAll: false; parentObj: AppliedFilters['parentFilterObj'] } & Pick<
      AppliedFilters,
      'priceRange' | 'discountRange' | 'ratingRange' | 'adminFilters'
    >);

export interface CheckedFilter extends Omit<Filter, 'values'> {
  values: readonly { value: string; isChecked: boolean }[];
}

/** A category or brand that a filter can be assigned to. */
export interface FilterTarget {
  id: string;
  name: string;
  active: boolean;
}

export interface FilterTargetWithSublist extends FilterTarget {
  sublist: readonly FilterTarget[];
}
