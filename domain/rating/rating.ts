/** What somebody thinks of a product, products/{id}/ratings/{uid}. */
export interface Rating {
  /** 1 to 5 stars. */
  rating: number;
  review: string;
  /** As the person wants to be called in public. */
  userName: string;
  /** Others see it once it is approved. */
  status: 'pending' | 'approved';
  createdAt: Date;
  photos?: readonly { url: string; thumb?: string }[];
}

/** Over all approved ratings of a product. */
export interface RatingSummary {
  avgRating: number;
  totalRatings: number;
}
