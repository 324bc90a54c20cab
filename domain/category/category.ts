import type { StoredImage } from '../product/image.ts';

/** A part of the catalogue, categories/{id}. */
export interface Category {
  name: string;
  /** Shown to shoppers. */
  status: boolean;
  /** The regions in which it is offered, where the shop has several. */
  regionId: readonly string[];
  /** Rich text. */
  description: string;
  image: Partial<StoredImage> & { size?: number | null };
  /** One without an address, or a list with such a one: none. */
  banner?: Partial<StoredImage> | readonly Partial<StoredImage>[];
  /** Opens its subcategories, not its products. */
  isSubcategories?: boolean;
  /** Its place in lists, newest first. */
  sortedAt: Date;
}

/** categories/{id}/subcategories/{id}. Its products name it in their own `categories`. */
export interface Subcategory {
  name: string;
  status: boolean;
  description: string;
  image: Partial<StoredImage>;
  banner?: Category['banner'];
  sortedAt: Date;
}

/** A picture that an editor has picked for a category, or for its banner. */
export interface PickedCategoryImage {
  /** A data URL. */
  imgData: string;
  /** Kilobytes. */
  imgSize: number;
}
