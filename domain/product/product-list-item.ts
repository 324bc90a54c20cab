import type { WithId } from '../cloud/values.ts';
import type { Product } from './product.ts';

/** A row of a product list. What belongs to the person is added by the screen, and never stored. */
export interface ProductListItem {
  id: string;
  data: Product;
  /** How many are in the cart, and in which line. 0 and empty: none. */
  cartQty?: number;
  cartId?: string;
  isWishlisted?: boolean;
  /** The prices of `data` are those of a deal that is running. */
  dealActive?: boolean;
}

export const listItem = ({ id, ...data }: WithId<Product>): ProductListItem => ({ id, data });
