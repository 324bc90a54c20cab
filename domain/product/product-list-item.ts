import type { WithId } from '../cloud/values.ts';
import type { Product } from './product.ts';

/** A row of a product list. The page adds the user-specific fields; they are never stored. */
export interface ProductListItem {
  id: string;
  data: Product;
  /** The quantity in the cart and the id of its cart line. 0 and empty if the product is not in the cart. */
  cartQty?: number;
  cartId?: string;
  isWishlisted?: boolean;
  /** The prices in `data` include an active deal. */
  dealActive?: boolean;
}

export const listItem = ({ id, ...data }: WithId<Product>): ProductListItem => ({ id, data });
