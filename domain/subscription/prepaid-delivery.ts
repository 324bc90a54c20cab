import type { Order } from '../order/order.ts';

/** Whether the order is a subscription's delivery at which no money is collected. */
export function isPrepaidDelivery({ orderType, subscription, payment }: Order): boolean {
  const isPaidOnDelivery = subscription && !subscription.purchaseOrderId && payment.mode === 'cash';
  return orderType === 'subscription' && !isPaidOnDelivery;
}

/**
 * Whether the order is a subscription's delivery whose purchase has not been paid: its cash is still to be collected, or staff have
 * found that a payment has not arrived. `payment.completed` is set because the delivery itself collects nothing.
 */
export const awaitsPurchasePayment = ({ subscription, totalAmountToPaid }: Order): boolean =>
  !!subscription?.purchaseOrderId && (subscription.funded ?? 0) < totalAmountToPaid;
