import type { CartItem } from '../cart/cart-item.ts';
import { isOrderable } from '../cart/cart-price.ts';
import { canOrderTogether } from '../cart/vendor-exclusivity.ts';
import type { OrderRejection } from './order-rejection.ts';

/** Everything that decides whether an order can be placed. */
export interface OrderDraft {
  /** The shop takes no orders at the moment. */
  isClosed: boolean;
  lines: readonly CartItem[];
  /** The vendors whose products cannot be ordered together with others. */
  exclusiveVendors: readonly string[];
  /** The customer collects the order at the store, so the rules of the delivery area do not apply. */
  isPickup: boolean;
  isDeliverable: boolean;
  /** The ids of the products that the region of the address does not have. */
  notInRegion: readonly string[];
  /** The order is not deliverable because the address has no pincode. */
  lacksPincode: boolean;
  /** Subtotal of the products alone. */
  productsPrice: number;
  isOnlyMembership: boolean;
  minOrderAmount?: number;
  maxOrderAmount?: number;
  /** Minimum order amount for the shipping address's pincode. */
  minPincodeAmnt?: number;
  /** Whether a delivery day and slot are required. */
  needsSchedule: boolean;
  hasSchedule: boolean;
  needsDocument: boolean;
  documents: number;
}

export type OrderIssue =
  { reason: OrderRejection } | { reason: 'too-small' | 'too-large' | 'too-small-for-pincode'; limit: number };

/** Why the region of the address cannot have the order. Where it has none of the items, removing some would not help. */
export function findRegionIssue(
  lines: readonly Pick<CartItem, 'productId'>[],
  notInRegion: readonly string[],
): 'not-deliverable' | 'not-in-region' | undefined {
  const missing = lines.filter(({ productId }) => notInRegion.includes(productId));
  if (!missing.length) return undefined;
  return missing.length === lines.length ? 'not-deliverable' : 'not-in-region';
}

/**
 * Returns the first issue that the customer must fix, or undefined if the order can be placed. The checkout page and the
 * server both ask here.
 */
export function findOrderIssue(order: OrderDraft): OrderIssue | undefined {
  const { productsPrice, minOrderAmount = 0, maxOrderAmount = 0, minPincodeAmnt = 0, isPickup } = order;
  const isTooSmall = (minimum: number) => productsPrice < minimum && !order.isOnlyMembership;

  if (order.isClosed) return { reason: 'shop-closed' };
  if (!order.lines.every(isOrderable)) return { reason: 'not-enough-left' };
  if (!canOrderTogether(order.lines, order.exclusiveVendors)) return { reason: 'exclusive-vendor' };
  if (!order.isDeliverable && !isPickup)
    return { reason: order.lacksPincode ? 'no-pincode' : 'not-deliverable' };
  const regionIssue = isPickup ? undefined : findRegionIssue(order.lines, order.notInRegion);
  if (regionIssue) return { reason: regionIssue };
  if (isTooSmall(minOrderAmount)) return { reason: 'too-small', limit: minOrderAmount };
  if (maxOrderAmount && productsPrice > maxOrderAmount) return { reason: 'too-large', limit: maxOrderAmount };
  if (order.needsSchedule && !order.hasSchedule) return { reason: 'no-schedule' };
  if (!isPickup && isTooSmall(minPincodeAmnt))
    return { reason: 'too-small-for-pincode', limit: minPincodeAmnt };
  if (order.needsDocument && !order.documents) return { reason: 'no-document' };
  return undefined;
}
