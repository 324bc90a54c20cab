import type { CartItem } from './cart-item.ts';

export const productPathOf = ({ productId, parentProductId }: CartItem) =>
  parentProductId ? `products/${parentProductId}/options/${productId}` : `products/${productId}`;
