import type { CartItem } from './cart-item.ts';

export const getProductPath = ({ productId, parentProductId }: CartItem) =>
  parentProductId ? `products/${parentProductId}/options/${productId}` : `products/${productId}`;
