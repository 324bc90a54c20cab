import type { Order } from './order.ts';
import { canChangeStatus } from './status-transitions.ts';

/** Whether the customer can cancel the order within the shop's time limit. */
export const isCancellableByCustomer = (order: Order): boolean =>
  !order.orderType && canChangeStatus(order, 'user', 'Cancelled');

/**
 * Returns the time until which a customer can cancel, in epoch milliseconds. `cancelTimeForUser` is
 * "minutes:seconds". Without it there is no limit; an unreadable value allows no time at all.
 */
export function cancelDeadline(createdAt: Date, cancelTimeForUser?: string): number {
  if (!cancelTimeForUser) return Infinity;
  const [minutes = NaN, seconds = NaN] = cancelTimeForUser.split(':').map(part => Number.parseInt(part, 10));
  const allowedSeconds = 60 * minutes + seconds;
  return Number.isNaN(allowedSeconds) ? -Infinity : createdAt.getTime() + allowedSeconds * 1000;
}
