import type { ProductListItem } from '#domain/product/product-list-item';

/** Whether the request starts a search or loads a further page. */
export type SearchMode = 'new_search' | 'existing_search';

/** Prefix searches respond on the topics of the requesting feature: products, best sellers or coupons. */
export interface SearchEngineTopics {
  'search-engine:searchProduct': [text: string, categoryId: string];
  'search-engine:searchProductForAdminProducts': [text: string];
  'search-engine:searchProductForBestSellers': [text: string];
  'search-engine:searchProductForCouponCodes': [text: string];

  /** Pages count from 0. */
  'search-engine:alogoliaSearchProducts': [text: string, page: number, mode: SearchMode];
  /** All results loaded so far. */
  'search-engine:productSearchResults': [products: ProductListItem[]];
  'search-engine:noSearchProductsAvailable': [];
  'search-engine:noMoreSearchProducts': [];

  /** Results are published on "product:publishProductsForAdminProducts". */
  'search-engine:alogoliaSearchProductsForAdmin': [text: string, page: number, mode: SearchMode];
  'search-engine:noAdminSearchProductsAvailable': [];
  'search-engine:noMoreAdminSearchProducts': [];
}
