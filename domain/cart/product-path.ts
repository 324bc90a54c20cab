import type { CartItem } from './cart-item.ts';

/** Also the path of an option, products/{id}/options/{optionId}, which is a `Product` too. */
export type ProductPath = `products/${string}`;

export const getProductPath = ({
  productId,
  parentProductId,
}: Pick<CartItem, 'productId' | 'parentProductId'>): ProductPath =>
  parentProductId ? `products/${parentProductId}/options/${productId}` : `products/${productId}`;
