import type { Order } from '../order/order.ts';

/** Whether the order is a subscription's delivery at which no money is collected. */
export function isPrepaidDelivery({ orderType, subscription, payment }: Order): boolean {
  const isPaidOnDelivery = subscription && !subscription.purchaseOrderId && payment.mode === 'cash';
  return orderType === 'subscription' && !isPaidOnDelivery;
}
