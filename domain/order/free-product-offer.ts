import type { WithId } from '../cloud/values.ts';
import type { CartItem } from '../cart/cart-item.ts';

/** A present for large orders, settings/freeProductsLimit/limits/{id}. No screen writes it. */
export interface FreeProductLimit {
  active: boolean;
  /** From which value on. */
  orderAmount: number;
  /** How often one person gets it. */
  perUser: number;
  product: { id: string; type: string; variant: string };
}

export type FreeProductOffer = WithId<FreeProductLimit> & { freeProduct: CartItem };
