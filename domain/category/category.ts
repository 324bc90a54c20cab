import type { StoredImage } from '../product/image.ts';

/** A product category, categories/{id}. */
export interface Category {
  name: string;
  /** Visible to customers. */
  status: boolean;
  /** The regions where the category is visible, in a multi-region shop. */
  regionId: readonly string[];
  /** Rich text. */
  description: string;
  image: Partial<StoredImage> & { size?: number | null };
  /** An image without a URL, alone or in a list, means no banner. */
  banner?: Partial<StoredImage> | readonly Partial<StoredImage>[];
  /** The category opens a list of subcategories instead of products. */
  isSubcategories?: boolean;
  /** Sort key for lists, newest first. */
  sortedAt: Date;
}

/** categories/{id}/subcategories/{id}. Products reference it in their `categories`. */
export interface Subcategory {
  name: string;
  status: boolean;
  description: string;
  image: Partial<StoredImage>;
  banner?: Category['banner'];
  sortedAt: Date;
}

/** An image picked in the editor for a category or its banner, before upload. */
export interface PickedCategoryImage {
  /** A data URL. */
  imgData: string;
  /** Kilobytes. */
  imgSize: number;
}
