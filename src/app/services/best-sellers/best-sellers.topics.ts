import type { ProductListItem } from '#domain/product/product-list-item';

export interface BestSellersTopics {
  /** Renews the best sellers of the shop's front page. */
  'best-sellers:getBestSellersForShopCategory': [];
  /** What the picker has found. */
  'best-sellers:publishProductsForBestSellers': [products: (ProductListItem & { isAdded: boolean })[]];
  'best-sellers:noProductsAvailable': [];
}
