import type { BannerLink } from '../links/banner-link.ts';

/** The popup shown to customers once per app launch, popups/launch. */
export interface PromoPopup {
  active: boolean;
  /** Missing until the first image has been uploaded. */
  banner?: { url?: string; mob?: string };
  link?: BannerLink;
  lastUpdatedAt?: Date;
}

/** videos/promo */
export interface PromoVideo {
  active: boolean;
  /** The video's id on the hosting site. */
  videoId: string;
  thumbnail?: { url?: string; mob?: string };
  lastUpdatedAt?: Date;
}
