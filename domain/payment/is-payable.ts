import type { Order } from '../order/order.ts';
import { payableStatuses } from '../order/order-status.ts';

/** Whether the customer can pay the order. One that awaits the shop's confirmation can still change its price. */
export function isPayable({
  status,
  payment,
  autoConfirmOrder,
  orderType,
  totalAmountToPaid,
}: Pick<Order, 'status' | 'payment' | 'autoConfirmOrder' | 'orderType' | 'totalAmountToPaid'>): boolean {
  if (payment.completed) return false;
  // Staff can confirm a quotation before they enter its prices. It must not count as paid for nothing.
  if (orderType === 'quotation' && (status === 'Pending' || !totalAmountToPaid)) return false;
  if (status === 'Pending') return autoConfirmOrder;
  return payableStatuses.includes(status);
}

/** Whether the order is paid or due in cash. */
export const isBillable = ({ payment }: Partial<Order>): boolean =>
  payment?.completed || payment?.mode === 'cash';
