import type { StoredImage } from './image.ts';
import type { PriceListEntry, Product } from './product.ts';

/** The edited fields of a product. The server keeps all other fields as they are stored. */
export interface ProductChanges extends Partial<Omit<Product, 'priceList' | 'images'>> {
  priceList?: readonly SubmittedEntry[];
  /** In display order. An image that is still to be uploaded has only its `imageId`. */
  images?: readonly Partial<StoredImage>[];
}

export interface SubmittedEntry extends PriceListEntry {
  /**
   * Set if the stock was not edited: the `weight` of the stored entry whose current stock the server keeps. A price
   * list is written as a whole, which would otherwise undo the sales made while the editor was open.
   */
  keepStockOf?: string;
  /** The `weight` of the stored entry, if it was edited. Price slabs and variant groups follow the new name. */
  renamedFrom?: string;
}
