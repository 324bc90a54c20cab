import type { WithId } from '../cloud/values.ts';
import type { CartItem } from '../cart/cart-item.ts';

/** A free product for large orders, settings/freeProductsLimit/limits/{id}. Not editable in the app. */
export interface FreeProductLimit {
  active: boolean;
  /** The minimum order value. */
  orderAmount: number;
  /** How many times one user can get the product. */
  perUser: number;
  product: { id: string; type: string; variant: string };
}

export type FreeProductOffer = WithId<FreeProductLimit> & { freeProduct: CartItem };
