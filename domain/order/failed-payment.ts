import type { Order } from './order.ts';

/** Whether the customer's last payment failed, and the order has not been paid in another way since. */
export const hasPaymentFailed = ({ payment }: Pick<Order, 'payment'>): boolean =>
  !payment.completed && payment.status === 'failed';

/** A failed payment releases the stock and the slot. Stock is checked again when the customer retries. */
export const isReleasedByFailedPayment = (order: Pick<Order, 'status' | 'payment'>): boolean =>
  order.status === 'Pending' && hasPaymentFailed(order);
