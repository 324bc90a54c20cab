import { isLineUnavailable } from './edit-order.ts';
import { suppliedGoods } from './goods-to-deliver.ts';
import type { Order } from './order.ts';

type ReceivedOrder = Pick<Order, 'status' | 'products' | 'unavailable'>;

/** Whether the customer is asked to review the order. An order without goods, such as a membership, has nothing to review. */
export const invitesReview = (order: ReceivedOrder): boolean =>
  order.status === 'Delivered' && suppliedGoods(order).length > 0;

/** Whether the customer can review the order. After a return, the request for the review is still in the chat. */
export const acceptsReview = (order: ReceivedOrder): boolean =>
  invitesReview(order) || order.status === 'Returned';

/** Whether the customer has received an order line, and so can rate its product. */
export const isLineReceived = (order: ReceivedOrder, index: number): boolean =>
  order.status === 'Delivered' && !!order.products[index]?.productId && !isLineUnavailable(order, index);
