import type { Product } from '../product/product.ts';

export const BEST_SELLERS_PATH = 'features/bestsellers/products';

export const MAX_BEST_SELLERS = 10;

/** features/bestsellers/products/{id of the product}. Listed by `sortedAt`, newest first. */
export interface BestSeller {
  /** A copy of the product that the server keeps up to date. */
  data: Product;
  sortedAt: Date;
}
