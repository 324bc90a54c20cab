import type { Order } from '../order/order.ts';

/** Whether the customer can pay the order. One that awaits the shop's confirmation can still change its price. */
export function isPayable({
  status,
  payment,
  autoConfirmOrder,
  orderType,
}: Pick<Order, 'status' | 'payment' | 'autoConfirmOrder' | 'orderType'>): boolean {
  if (payment.completed) return false;
  if (status === 'Pending') return autoConfirmOrder && orderType !== 'quotation';
  return status === 'Confirmed' || status === 'Dispatched' || status === 'Delivered';
}

/** Whether the order is paid or due in cash. */
export const isBillable = ({ payment }: Partial<Order>): boolean =>
  payment?.completed || payment?.mode === 'cash';
