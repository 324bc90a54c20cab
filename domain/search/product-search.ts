import type { ProductListItem } from '../product/product-list-item.ts';

/** The argument of 'search-findProducts'. Pages count from 0. */
export interface ProductSearchRequest {
  key: string;
  page: number;
  /** What somebody has typed; empty: whatever the filter lets through. */
  text?: string;
  /** Finds what is described in much the same words, and stands beside it in the shop. */
  like?: { text: string; categories: readonly string[] };
  /** In the language of filter-text.ts. */
  filter?: string;
}

/** No pages: nothing was found. */
export interface ProductSearchResult {
  products: readonly ProductListItem[];
  pages: number;
}
