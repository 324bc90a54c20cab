import { cartPrice, isOrderable } from './cart-price.ts';
import type { CartItem } from './cart-item.ts';

export type CheckoutIssue =
  | { why: 'closed' | 'too-many-memberships' | 'unavailable' | 'below-minimum-quantity' | 'above-stock' }
  | { why: 'order-too-large' | 'order-too-small'; limit: number };

export interface OrderLimits {
  isClosed: boolean;
  /** 0: no limit. */
  minOrderAmount: number;
  maxOrderAmount: number;
}

/** What keeps these lines from being ordered. */
export function checkoutIssue(lines: readonly CartItem[], limits: OrderLimits): CheckoutIssue | undefined {
  const { isClosed, minOrderAmount, maxOrderAmount } = limits;
  const total = cartPrice(lines);
  const memberships = lines.filter(({ orderType }) => orderType === 'membership').length;
  const isOnlyMembership = memberships === 1 && lines.length === 1;

  if (isClosed) return { why: 'closed' };
  if (maxOrderAmount && total > maxOrderAmount) return { why: 'order-too-large', limit: maxOrderAmount };
  if (memberships > 1) return { why: 'too-many-memberships' };
  if (total < minOrderAmount && !isOnlyMembership) return { why: 'order-too-small', limit: minOrderAmount };
  return lines.map(issueOf).find(issue => issue !== undefined);
}

function issueOf(line: CartItem): CheckoutIssue | undefined {
  if (!isOrderable(line)) return { why: 'unavailable' };
  if (hasTooFew(line)) return { why: 'below-minimum-quantity' };
  return hasTooMany(line) ? { why: 'above-stock' } : undefined;
}

export const hasTooFew = ({ quantity, minQty, orderType }: CartItem): boolean =>
  orderType !== 'subscription' && orderType !== 'membership' && quantity < (minQty ?? 0);

/** More than the shop has, or gives to one person. It sells on what it has run out of, unless the product says no. */
export const hasTooMany = ({ quantity, maxQty, totalQty, stopWhenNoQty, orderType }: CartItem): boolean =>
  !orderType &&
  (quantity > (maxQty || Infinity) ||
    (quantity > Number.parseInt(totalQty, 10) && (stopWhenNoQty || totalQty !== '0')));
