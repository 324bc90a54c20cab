import type { BannerLink } from '../links/banner-link.ts';

/** Greets shoppers once in each run of the app, popups/launch. */
export interface PromoPopup {
  active: boolean;
  /** Missing until the backend has taken in a new picture. */
  banner?: { url?: string; mob?: string };
  link?: BannerLink;
  lastUpdatedAt?: Date;
}

/** videos/promo */
export interface PromoVideo {
  active: boolean;
  /** Its id on the public video site. */
  videoId: string;
  thumbnail?: { url?: string; mob?: string };
  lastUpdatedAt?: Date;
}
