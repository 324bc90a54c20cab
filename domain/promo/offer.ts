import type { BannerLink } from '../links/banner-link.ts';
import type { StoredImage } from '../product/image.ts';

export const MAX_OFFER_IMAGES = 3;

/** A card on the offers tab, offers/{id}. Listed by `sortedAt`, newest first. */
export interface Offer {
  name: string;
  /** Rich text. */
  description?: string;
  images?: readonly StoredImage[];
  link?: { link?: BannerLink };
  sortedAt: Date;
}
