import type { Order } from './order.ts';

/** A failed payment releases the stock and the slot. Stock is checked again when the customer retries. */
export const hasPaymentFailed = ({ status, payment }: Pick<Order, 'status' | 'payment'>): boolean =>
  status === 'Pending' && !payment.completed && payment.status === 'failed';
