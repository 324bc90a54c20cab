import type { CartItem } from '#domain/cart/cart-item';
import { isOrderable } from '#domain/cart/cart-price';
import type { OrderRejection } from '#domain/order/order-rejection';
import type { DeliveryTime } from '#app/components/order/delivery-slot/delivery-slot.component';

/** Everything that decides whether an order can be placed. */
export interface OrderDraft {
  /** The shop takes no orders at the moment. */
  isClosed: boolean;
  lines: readonly CartItem[];
  isDeliverable: boolean;
  /** Subtotal of the products alone. */
  productsPrice: number;
  isOnlyMembership: boolean;
  minOrderAmount?: number;
  maxOrderAmount?: number;
  /** Minimum order amount for the shipping address's pincode. */
  minPincodeAmnt?: number;
  /** Whether a delivery day and slot are required. */
  needsSchedule: boolean;
  schedule: DeliveryTime;
  needsDocument: boolean;
  documents: number;
}

export type OrderIssue =
  { reason: OrderRejection } | { reason: 'too-small' | 'too-large' | 'too-small-for-pincode'; limit: number };

/** Returns the first issue that the customer must fix, or undefined if the order can be placed. */
export function validateOrder(order: OrderDraft): OrderIssue | undefined {
  const { productsPrice, minOrderAmount = 0, maxOrderAmount = 0, minPincodeAmnt = 0, schedule } = order;
  const isTooSmall = (minimum: number) => productsPrice < minimum && !order.isOnlyMembership;

  if (order.isClosed) return { reason: 'shop-closed' };
  if (!order.lines.every(isOrderable)) return { reason: 'not-enough-left' };
  if (!order.isDeliverable) return { reason: 'not-deliverable' };
  if (isTooSmall(minOrderAmount)) return { reason: 'too-small', limit: minOrderAmount };
  if (maxOrderAmount && productsPrice > maxOrderAmount) return { reason: 'too-large', limit: maxOrderAmount };
  if (order.needsSchedule && !(schedule.day && schedule.slot)) return { reason: 'no-schedule' };
  if (isTooSmall(minPincodeAmnt)) return { reason: 'too-small-for-pincode', limit: minPincodeAmnt };
  if (order.needsDocument && !order.documents) return { reason: 'no-document' };
  return undefined;
}
