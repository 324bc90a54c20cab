import type { StoredImage } from '../product/image.ts';

/** brands/{id} */
export interface Brand {
  name: string;
  /** Visible to customers. */
  status: boolean;
  /** The regions where the brand is visible, in a multi-region shop. */
  regionId: readonly string[];
  /** Rich text. */
  description: string;
  /** Sort key for lists, newest first. */
  sortedAt: Date;
  image: Partial<StoredImage>;
  banner: Partial<StoredImage>;
}
