import type { WithId } from '#domain/cloud/values';
import type { ProductListItem } from '#domain/product/product-list-item';
import type { BestSeller } from '#domain/promo/best-seller';
import type { FeatureSwitch } from '#domain/settings/feature-switch';

export interface BestSellersTopics {
  /** Publishes the list, and again after every change until the next request or "best-sellers:removeSubscriptions". */
  'best-sellers:getBestSellers': [];
  'best-sellers:publishBestSellers': [entries: WithId<BestSeller>[]];
  /** The same list on a topic of its own, for the storefront. */
  'best-sellers:getBestSellersForShopCategory': [];
  'best-sellers:publishBestSellersForShopCategory': [entries: WithId<BestSeller>[]];
  'best-sellers:noBestSellers': [];
  'best-sellers:removeSubscriptions': [];

  'best-sellers:getBestSellersActiveStatus': [];
  'best-sellers:publishBestSellersActiveStatus': [status: FeatureSwitch];
  'best-sellers:changeBestSellersStatus': [isActive: boolean];
  'best-sellers:changeBestSellersStatusSuccess': [];

  'best-sellers:addBestSellerProduct': [product: ProductListItem];
  'best-sellers:addBestSellerProductSuccess': [];
  'best-sellers:maxProductsinBestSellers': [];
  'best-sellers:deleteBestSellerProduct': [productId: string];
  'best-sellers:deleteBestSellerProductSuccess': [];
  'best-sellers:updateBestSellersPositionSuccess': [];

  /** The first, next and previous page of the catalog. */
  'best-sellers:getProductsForBestSellers': [];
  'best-sellers:loadMoreProductsForBestSellers': [];
  'best-sellers:loadPreviousProductsForBestSellers': [];
  /** A page of the catalog, or search results. Only the first page has a `count`. */
  'best-sellers:publishProductsForBestSellers': [
    products: (ProductListItem & { isAdded: boolean })[],
    count?: number,
  ];
  'best-sellers:noProductsAvailable': [];
  'best-sellers:productsForBestSellersLimitReached': [];
  'best-sellers:previousProductsForBestSellersLimitReached': [];
}
