import type { CartItem } from './cart-item.ts';

export const getProductPath = ({
  productId,
  parentProductId,
}: Pick<CartItem, 'productId' | 'parentProductId'>) =>
  parentProductId ? `products/${parentProductId}/options/${productId}` : `products/${productId}`;
