import type { ProductListItem } from '#domain/product/product-list-item';

/** The first page of a text, or one that follows. */
export type SearchMode = 'new_search' | 'existing_search';

/** Searches by the beginning of a name answer under the names of whoever asked: products, best sellers, coupons. */
export interface SearchEngineTopics {
  'search-engine:searchProduct': [text: string, categoryId: string];
  'search-engine:searchProductForAdminProducts': [text: string];
  'search-engine:searchProductForBestSellers': [text: string];
  'search-engine:searchProductForCouponCodes': [text: string];

  /** Pages count from 0. */
  'search-engine:alogoliaSearchProducts': [text: string, page: number, mode: SearchMode];
  /** All that was found so far. */
  'search-engine:productSearchResults': [products: ProductListItem[]];
  'search-engine:noSearchProductsAvailable': [];
  'search-engine:noMoreSearchProducts': [];

  /** Found products are told under "product:publishProductsForAdminProducts". */
  'search-engine:alogoliaSearchProductsForAdmin': [text: string, page: number, mode: SearchMode];
  'search-engine:noAdminSearchProductsAvailable': [];
  'search-engine:noMoreAdminSearchProducts': [];
}
