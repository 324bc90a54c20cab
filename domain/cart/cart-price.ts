import type { CartItem } from './cart-item.ts';

/** Can the line be ordered as it is? */
export const isOrderable = ({ status, totalQty, stopWhenNoQty }: CartItem): boolean =>
  status && !(totalQty === '0' && stopWhenNoQty);

/** What the lines cost that can be had, before delivery and tax on top. */
export const cartPrice = (lines: readonly CartItem[]): number =>
  lines.filter(isOrderable).reduce((sum, { price, quantity }) => sum + price * quantity, 0);

/** The same product, and of a price list the same pack. */
export const isSameProduct = (one: CartItem, other: CartItem): boolean =>
  one.productId === other.productId && one.pack?.weight === other.pack?.weight;
