import type { ProductListItem } from '../product/product-list-item.ts';

/** The field by which a product list is sorted, and its direction. */
export type ProductSorting =
  | [field: 'discountedPrice', direction: 'asc' | 'desc']
  | [field: 'discount', direction: 'desc']
  | [field: 'nameToSearch', direction: 'asc'];

/** The argument of 'search-findProducts'. `page` is zero-based. */
export interface ProductSearchRequest {
  key: string;
  page: number;
  /** The search text. Empty: match everything that passes `filter`. */
  text?: string;
  /** Finds related products, by similar text and shared categories. */
  like?: { text: string; categories: readonly string[] };
  /** A filter expression; see filter-expression.ts. */
  filter?: string;
  /** Replaces the default order, newest first, of a request without `text` and `like`. */
  sorting?: ProductSorting;
}

/** `pages` is 0 if nothing was found. */
export interface ProductSearchResult {
  products: readonly ProductListItem[];
  pages: number;
}
