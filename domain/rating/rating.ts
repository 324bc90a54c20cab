import { sum } from '../pricing/line-amounts.ts';
import { roundTo } from '../pricing/round-money.ts';

export const MAX_RATING_PHOTOS = 3;
export const MAX_REVIEW_LENGTH = 2000;
export const MAX_PUBLIC_NAME_LENGTH = 100;

/** A user's review of a product, products/{id}/ratings/{uid}. */
export interface Rating {
  /** 1 to 5 stars. */
  rating: number;
  review: string;
  /** The public display name that the user chose. */
  userName: string;
  /** Other users see the review only after approval. */
  status: 'pending' | 'approved';
  createdAt: Date;
  photos?: readonly { url: string; thumb?: string }[];
}

/** Aggregated over a product's approved ratings. */
export interface RatingSummary {
  avgRating: number;
  totalRatings: number;
}

/** `ratings` must not be empty. */
export const summarizeRatings = (ratings: readonly Pick<Rating, 'rating'>[]): RatingSummary => ({
  avgRating: roundTo(2, sum(ratings.map(({ rating }) => rating)) / ratings.length),
  totalRatings: ratings.length,
});
