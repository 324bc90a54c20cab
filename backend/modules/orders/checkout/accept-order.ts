import { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import type { OrderRejection } from '#domain/order/order-rejection';
import type { Transaction } from '#backend/engine/store/transaction';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';
import { buildOrder } from './build-order.ts';

export const MAX_ORDERS_PER_HOUR = 60;
const orderLimiter = new SharedRateLimiter('ordersPerUser', MAX_ORDERS_PER_HOUR, minutes(60));

/** Builds the order to store from a customer's submission, and counts it against their hourly limit. */
export async function acceptOrder(
  submitted: Order,
  id: string,
  uid: string,
  tx: Transaction,
): Promise<Order> {
  // Started together, so that the limiter's count is loaded with the order's documents.
  const [order] = await Promise.all([
    buildOrder(submitted, id, uid, tx),
    tx.prefetch([orderLimiter.pathOf(uid)]),
  ]);
  await countOrder(uid, tx);
  return order;
}

/** Throws if the customer has reached their hourly limit. */
export async function countOrder(uid: string, tx: Transaction): Promise<void> {
  if (!(await orderLimiter.tryConsume(tx, uid)))
    throw new ApiError('too-many', 'too-many-orders' satisfies OrderRejection);
}
