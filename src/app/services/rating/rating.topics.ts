import type { Rating, RatingSummary } from '#domain/rating/rating';

export interface RatingTopics {
  'rating:getLimitedProductRatings': [productId: string];
  /** The three newest approved ratings. `productId` lets subscribers ignore a stale response. */
  'rating:limitedProductRatings': [
    ratings: readonly Rating[],
    summary: RatingSummary | null,
    productId: string,
  ];
}
