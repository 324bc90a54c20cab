import type { Order } from '../order/order.ts';

/** Whether the order is a subscription's delivery at which no money is collected. */
export function isPrepaidDelivery({ orderType, subscription, payment }: Order): boolean {
  const isPaidOnDelivery = subscription && !subscription.purchaseOrderId && payment.mode === 'cash';
  return orderType === 'subscription' && !isPaidOnDelivery;
}

/**
 * Whether the order is a subscription's delivery whose purchase is still to be paid in cash. `payment.completed` is set
 * because the delivery itself collects nothing, but nobody has paid for it yet.
 */
export const awaitsPurchaseCash = ({ subscription, payment, totalAmountToPaid }: Order): boolean =>
  subscription?.purchaseOrderId !== undefined &&
  payment.mode === 'cash' &&
  (subscription.funded ?? 0) < totalAmountToPaid;
