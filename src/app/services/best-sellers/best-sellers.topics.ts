import type { ProductListItem } from '#domain/product/product-list-item';

export interface BestSellersTopics {
  /** Refreshes the best sellers on the home page. */
  'best-sellers:getBestSellersForShopCategory': [];
  /** Search results for the product picker. */
  'best-sellers:publishProductsForBestSellers': [products: (ProductListItem & { isAdded: boolean })[]];
  'best-sellers:noProductsAvailable': [];
}
