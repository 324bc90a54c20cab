import type { Order } from '../order/order.ts';
import { hasRefunded } from '../order/order-balance.ts';
import { voidedStatuses } from '../order/order-status.ts';
import { sum } from '../pricing/line-amounts.ts';
import { purchasedPlansPrice } from './product-subscription.ts';

/**
 * Whether the state of an order ends the subscriptions that it bought. A return may refund only the order's other
 * items: the subscriptions then go on, as long as their remaining deliveries are still paid for.
 */
export function endsSubscriptions(order: Order): boolean {
  const { status, products, ledger } = order;
  if (status !== 'Returned') return voidedStatuses.includes(status);
  if (ledger?.returnRefund === 0) return false;
  if (products.every(({ orderType }) => orderType === 'subscription' || orderType === 'free')) return true;
  const remainingPrice = purchasedPlansPrice(order) - sum(Object.values(ledger?.transferred ?? {}));
  return hasRefunded(order, remainingPrice);
}
