import { sum } from '../pricing/line-amounts.ts';
import { roundMoney } from '../pricing/round-money.ts';
import { canSupply } from '../product/stock.ts';
import type { CartItem } from './cart-item.ts';

/** Whether the line is available and not sold out. */
export const isOrderable = ({ status, totalQty, stopWhenNoQty }: CartItem): boolean =>
  status && canSupply(totalQty, stopWhenNoQty, 1);

/** The total of the orderable lines, before delivery and exclusive tax. */
export const cartPrice = (lines: readonly CartItem[]): number =>
  roundMoney(sum(lines.filter(isOrderable).map(({ price, quantity }) => price * quantity)));

/** Whether two lines have the same product and, for a price list, the same pack. */
export const isSameProduct = (a: CartItem, b: CartItem): boolean =>
  a.productId === b.productId && a.pack?.weight === b.pack?.weight;

/** Whether a cart has room for only one of two lines. A product can be bought once next to a subscription to it. */
export const isSameItem = (a: CartItem, b: CartItem): boolean =>
  a.orderType === b.orderType && isSameProduct(a, b);

/** How many of this item all lines contain. Two devices can each add it to the same cart. */
export const countItem = (item: CartItem, lines: readonly CartItem[]): number =>
  sum(lines.filter(line => isSameItem(line, item)).map(({ quantity }) => quantity));
