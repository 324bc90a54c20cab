import { canSupply } from '../product/stock.ts';
import { cartPrice, countItem, isOrderable } from './cart-price.ts';
import { canOrderTogether } from './vendor-exclusivity.ts';
import type { CartItem } from './cart-item.ts';

export type CheckoutIssue =
  | {
      reason:
        | 'closed'
        | 'exclusive-vendor'
        | 'too-many-memberships'
        | 'unavailable'
        | 'below-minimum-quantity'
        | 'above-stock';
    }
  | { reason: 'order-too-large' | 'order-too-small'; limit: number };

export interface OrderLimits {
  isClosed: boolean;
  /** 0: no limit. */
  minOrderAmount: number;
  maxOrderAmount: number;
  /** The vendors whose products cannot be ordered together with others. */
  exclusiveVendors: readonly string[];
}

/** Returns the first issue that blocks checkout, or undefined if the lines can be ordered. */
export function checkoutIssue(lines: readonly CartItem[], limits: OrderLimits): CheckoutIssue | undefined {
  const { isClosed, minOrderAmount, maxOrderAmount } = limits;
  const total = cartPrice(lines);
  const memberships = lines.filter(({ orderType }) => orderType === 'membership').length;
  const isOnlyMembership = memberships === 1 && lines.length === 1;

  if (isClosed) return { reason: 'closed' };
  if (maxOrderAmount && total > maxOrderAmount) return { reason: 'order-too-large', limit: maxOrderAmount };
  if (memberships > 1) return { reason: 'too-many-memberships' };
  if (total < minOrderAmount && !isOnlyMembership)
    return { reason: 'order-too-small', limit: minOrderAmount };
  if (!canOrderTogether(lines, limits.exclusiveVendors)) return { reason: 'exclusive-vendor' };
  return lines.map(line => findLineIssue(line, lines)).find(issue => issue !== undefined);
}

/** No limits apply to a request for quotation, but its products must be on sale. */
export const quotationIssue = (lines: readonly CartItem[]): CheckoutIssue | undefined =>
  lines.every(({ status }) => status) ? undefined : { reason: 'unavailable' };

function findLineIssue(line: CartItem, lines: readonly CartItem[]): CheckoutIssue | undefined {
  if (!isOrderable(line)) return { reason: 'unavailable' };
  if (isBelowMinQuantity(line)) return { reason: 'below-minimum-quantity' };
  return isAboveMaxQuantity(line, lines) ? { reason: 'above-stock' } : undefined;
}

export const isBelowMinQuantity = ({ quantity, minQty, orderType }: CartItem): boolean =>
  orderType !== 'subscription' && orderType !== 'membership' && quantity < (minQty ?? 0);

/** Whether the quantity of the line's item exceeds the stock or `maxQty`. */
export function isAboveMaxQuantity(line: CartItem, lines: readonly CartItem[]): boolean {
  const { maxQty, totalQty, stopWhenNoQty, orderType } = line;
  const quantity = countItem(line, lines);
  return !orderType && (quantity > (maxQty || Infinity) || !canSupply(totalQty, stopWhenNoQty, quantity));
}
