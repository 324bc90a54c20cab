import type { Order } from './order.ts';

/** Whether the customer is asked to review the order. */
export const invitesReview = ({ status }: Pick<Order, 'status'>): boolean => status === 'Delivered';

/** Whether the customer can review the order. After a return, the request for the review is still in the chat. */
export const acceptsReview = (order: Pick<Order, 'status'>): boolean =>
  invitesReview(order) || order.status === 'Returned';

/** Whether the customer has received an order line, and so can rate its product. */
export function isLineReceived(
  { status, products, unavailable }: Pick<Order, 'status' | 'products' | 'unavailable'>,
  index: number,
): boolean {
  const line = products[index];
  return status === 'Delivered' && !!line?.productId && (unavailable?.[index] ?? 0) < line.quantity;
}
