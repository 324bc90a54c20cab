import { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import type { Transaction } from '#backend/engine/store/transaction';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';
import { suppliedStock } from '../reservations.ts';
import { getStock } from '../update-reservations.ts';
import { buildOrder } from './build-order.ts';

export const MAX_ORDERS_PER_HOUR = 60;
const orderLimiter = new SharedRateLimiter('ordersPerUser', MAX_ORDERS_PER_HOUR, minutes(60));

/** Against reserving a whole shop without paying. Stocks that are smaller are often bought up by one customer. */
const MIN_PROTECTED_STOCK = 10;
export const MAX_LARGE_RESERVATIONS_PER_HOUR = 10;
const largeReservationLimiter = new SharedRateLimiter(
  'largeReservationsPerUser',
  MAX_LARGE_RESERVATIONS_PER_HOUR,
  minutes(60),
);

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
  const largeReservations = await countLargeReservations(order, tx);
  if (largeReservations && !(await largeReservationLimiter.tryConsume(tx, uid, largeReservations)))
    throw new ApiError('too-many', 'Too many products are bought up. Try again later.');
  return order;
}

/** Counts the products of which the order takes more than half of what is left. */
async function countLargeReservations(order: Order, tx: Transaction): Promise<number> {
  let count = 0;
  for (const { product: path, pack, units } of suppliedStock(order)) {
    const product = await tx.read(path);
    const stock = Number.parseInt((product && getStock(product, pack)) ?? '', 10);
    if (stock >= MIN_PROTECTED_STOCK && units > stock / 2) count++;
  }
  return count;
}

/** Throws if the customer has reached their hourly limit. */
export async function countOrder(uid: string, tx: Transaction): Promise<void> {
  if (!(await orderLimiter.tryConsume(tx, uid)))
    throw new ApiError('too-many', 'Too many orders. Try again later.');
}
