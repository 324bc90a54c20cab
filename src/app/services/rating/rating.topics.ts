import type { Rating, RatingSummary } from '#domain/rating/rating';

export interface RatingTopics {
  'rating:getLimitedProductRatings': [productId: string];
  /** The newest three, approved ones only. The id tells whose late answer this is. */
  'rating:limitedProductRatings': [
    ratings: readonly Rating[],
    summary: RatingSummary | null,
    productId: string,
  ];
}
