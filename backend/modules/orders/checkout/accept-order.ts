import { ApiError } from '#domain/cloud/api-error';
import type { Order } from '#domain/order/order';
import type { OrderRejection } from '#domain/order/order-rejection';
import type { Transaction } from '#backend/engine/store/transaction';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';
import { suppliedStock } from '../reservations.ts';
import { getStock } from '../update-reservations.ts';
import { buildOrder } from './build-order.ts';

export const MAX_ORDERS_PER_HOUR = 60;
const orderLimiter = new SharedRateLimiter('ordersPerUser', MAX_ORDERS_PER_HOUR, minutes(60));

/** Against reserving a whole shop without paying, also in many small orders. One customer often buys up a smaller stock. */
const MIN_PROTECTED_STOCK = 10;
/** A smaller share of a stock is not counted, which saves most orders a write. */
const MIN_COUNTED_SHARE = 0.01;
export const MAX_STOCKS_PER_HOUR = 20;
const stockLimiter = new SharedRateLimiter('stocksPerUser', MAX_STOCKS_PER_HOUR, minutes(60));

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
  const stocks = await countStocks(order, tx);
  if (stocks && !(await stockLimiter.tryConsume(tx, uid, stocks))) rejectTooMany();
  return order;
}

/** Adds up the shares that the order takes of each product's stock. 1 is the whole stock of one product. */
async function countStocks(order: Order, tx: Transaction): Promise<number> {
  let count = 0;
  for (const { product: path, pack, units } of suppliedStock(order)) {
    const product = await tx.read(path);
    const stock = Number.parseInt((product && getStock(product, pack)) ?? '', 10);
    const share = Math.min(1, units / stock);
    if (stock >= MIN_PROTECTED_STOCK && share >= MIN_COUNTED_SHARE) count += share;
  }
  return count;
}

/** Throws if the customer has reached their hourly limit. */
export async function countOrder(uid: string, tx: Transaction): Promise<void> {
  if (!(await orderLimiter.tryConsume(tx, uid))) rejectTooMany();
}

function rejectTooMany(): never {
  throw new ApiError('too-many', 'too-many-orders' satisfies OrderRejection);
}
