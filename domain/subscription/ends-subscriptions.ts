import type { Order } from '../order/order.ts';
import { refundableAmount } from '../order/order-balance.ts';
import { voidedStatuses } from '../order/order-status.ts';
import { sum } from '../pricing/line-amounts.ts';
import { toSubscriptionTerms } from './product-subscription.ts';

/** A return refunds a whole amount, so staff may round up the price of the goods. */
const RETURN_ROUNDING = 1;

/**
 * Whether the state of an order ends the subscriptions that it bought. A return may refund only the order's other
 * items: the subscriptions then go on, as long as their remaining deliveries are still paid for.
 */
export function endsSubscriptions(order: Order): boolean {
  const { status, products, ledger } = order;
  if (status !== 'Returned') return voidedStatuses.includes(status);
  if (products.every(({ orderType }) => orderType === 'subscription' || orderType === 'free')) return true;
  const plans = products.filter(({ orderType }) => orderType === 'subscription').map(toSubscriptionTerms);
  const remainingPrice =
    sum(plans.map(({ amountPayable }) => amountPayable)) - sum(Object.values(ledger?.transferred ?? {}));
  return remainingPrice - refundableAmount(order) >= RETURN_ROUNDING;
}
