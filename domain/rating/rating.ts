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
