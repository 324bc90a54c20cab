export interface BestSellersTopics {
  /** Renews the best sellers of the shop's front page. */
  'best-sellers:getBestSellersForShopCategory': [];
}
