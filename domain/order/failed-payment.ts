import type { Order } from './order.ts';

/** Whether the customer's last payment failed, and the order has not been paid in another way since. */
export const hasPaymentFailed = ({ payment }: Pick<Order, 'payment'>): boolean =>
  !payment.completed && payment.status === 'failed';

/**
 * A failed payment releases all that the order has reserved. It is reserved again if it is still there when the customer
 * retries.
 */
export const isReleasedByFailedPayment = (order: Pick<Order, 'status' | 'payment'>): boolean =>
  order.status === 'Pending' && hasPaymentFailed(order);
