import type { WithId } from '#domain/cloud/values';
import type { Rating, RatingSummary } from '#domain/rating/rating';

/** What the rating form collects. The `url` of each photo is a data URL. */
export type RatingDraft = Required<Pick<Rating, 'rating' | 'review' | 'userName' | 'photos'>>;

export interface RatingTopics {
  /** `index` is the order line that gets the stars too, or -1. `orderId` is the document id. */
  'rating:submitRating': [rating: RatingDraft, productId: string, index: number, orderId: string];
  'rating:submitRatingSuccess': [];
  'rating:submitOrderRating': [rating: Omit<RatingDraft, 'userName'>, orderId: string];
  'rating:submitOrderRatingSuccess': [];
  /** For an option, `productId` is its base product. */
  'rating:checkProductBought': [productId: string];
  'rating:productChecked': [isAllowed: boolean];
  'rating:productReviewed': [];
  'rating:getLimitedProductRatings': [productId: string];
  /** The three newest approved ratings. `productId` lets subscribers ignore a stale response. */
  'rating:limitedProductRatings': [
    ratings: readonly Rating[],
    summary: RatingSummary | null,
    productId: string,
  ];
  'rating:getRatings': [productId: string];
  'rating:getMoreRatings': [productId: string];
  /** All pages that have been loaded so far. */
  'rating:productRatings': [ratings: readonly WithId<Rating>[]];
  'rating:noMoreRatings': [];
}
