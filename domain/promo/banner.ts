import type { BannerLink } from '../links/banner-link.ts';

export const BANNER_SLOTS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const;

export const bannerId = (slot: number) => `image${slot}`;

export const isBannerId = (id: string | undefined) => BANNER_SLOTS.some(slot => bannerId(slot) === id);

/** One of the banner slots, features/banners/images/image{slot}. */
export interface Banner {
  /** A stored banner without this field is active. */
  active?: boolean;
  /** The image's URL, which the server writes after an upload. */
  org?: string;
  link?: BannerLink;
  uploadedAt?: Date;
}
