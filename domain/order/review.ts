import { isLineUnavailable } from './edit-order.ts';
import type { Order } from './order.ts';

/** Whether the customer is asked to review the order. */
export const invitesReview = ({ status }: Pick<Order, 'status'>): boolean => status === 'Delivered';

/** Whether the customer can review the order. After a return, the request for the review is still in the chat. */
export const acceptsReview = (order: Pick<Order, 'status'>): boolean =>
  invitesReview(order) || order.status === 'Returned';

/** Whether the customer has received an order line, and so can rate its product. */
export const isLineReceived = (
  order: Pick<Order, 'status' | 'products' | 'unavailable'>,
  index: number,
): boolean =>
  order.status === 'Delivered' && !!order.products[index]?.productId && !isLineUnavailable(order, index);
