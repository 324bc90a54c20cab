import type { CartItem } from '#domain/cart/cart-item';
import { isOrderable } from '#domain/cart/cart-price';
import type { OrderRejection } from '#domain/order/order-rejection';
import type { DeliveryTime } from '#app/components/order/delivery-slot/delivery-slot.component';

/** Everything that decides whether an order can be placed. */
export interface OrderDraft {
  lines: readonly CartItem[];
  isDeliverable: boolean;
  /** What the products cost by themselves. */
  productsPrice: number;
  isOnlyMembership: boolean;
  minOrderAmount?: number;
  maxOrderAmount?: number;
  /** The least that must be ordered at this address. */
  minPincodeAmnt?: number;
  /** A day and a slot have to be chosen. */
  needsSchedule: boolean;
  schedule: DeliveryTime;
  needsDocument: boolean;
  documents: number;
}

export type OrderIssue =
  | { why: OrderRejection | 'no-schedule' | 'no-document' }
  | { why: 'too-small' | 'too-large' | 'too-small-for-pincode'; limit: number };

/** What keeps the order from being placed; the first thing that the shopper has to mend. */
export function validateOrder(order: OrderDraft): OrderIssue | undefined {
  const { productsPrice, minOrderAmount = 0, maxOrderAmount = 0, minPincodeAmnt = 0, schedule } = order;
  const isTooSmall = (least: number) => productsPrice < least && !order.isOnlyMembership;

  if (!order.lines.every(isOrderable)) return { why: 'not-enough-left' };
  if (!order.isDeliverable) return { why: 'not-deliverable' };
  if (isTooSmall(minOrderAmount)) return { why: 'too-small', limit: minOrderAmount };
  if (maxOrderAmount && productsPrice > maxOrderAmount) return { why: 'too-large', limit: maxOrderAmount };
  if (order.needsSchedule && !(schedule.day && schedule.slot)) return { why: 'no-schedule' };
  if (isTooSmall(minPincodeAmnt)) return { why: 'too-small-for-pincode', limit: minPincodeAmnt };
  if (order.needsDocument && !order.documents) return { why: 'no-document' };
  return undefined;
}
