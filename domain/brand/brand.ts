import type { StoredImage } from '../product/image.ts';

/** brands/{id} */
export interface Brand {
  name: string;
  /** Shown to shoppers. */
  status: boolean;
  /** The regions in which it is shown, where the shop has several. */
  regionId: readonly string[];
  /** Rich text. */
  description: string;
  /** Its place in lists, newest first. */
  sortedAt: Date;
  image: Partial<StoredImage>;
  banner: Partial<StoredImage>;
}
