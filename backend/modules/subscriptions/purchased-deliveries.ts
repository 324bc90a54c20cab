import type { Order } from '#domain/order/order';
import { deductedUnavailablePrice } from '#domain/order/order-balance';
import { voidedStatuses } from '#domain/order/order-status';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

/** The id of the subscription that a line of an order has bought. */
export const purchasedSubscriptionId = ({ orderId }: Pick<Order, 'orderId'>, lineIndex: number): string =>
  `order-${orderId!}-${lineIndex}`;

/** The index of the line that has bought a subscription. */
export const purchasedLineIndex = (purchase: Order, subscriptionId: string): number =>
  purchase.products.findIndex((_, index) => purchasedSubscriptionId(purchase, index) === subscriptionId);

/** Lists the deliveries that were paid and invoiced with this purchase. */
export const listPurchasedDeliveries = (
  purchaseOrderId: string,
  uid: string,
  reader: Pick<DocumentStore | Transaction, 'list'>,
) =>
  reader.list('orders', {
    where: [
      ['userId', '==', uid],
      ['subscription.purchaseOrderId', '==', purchaseOrderId],
    ],
  });

/** The units of a day that were unavailable before its purchase was paid. The purchase does not charge for them. */
export const countUnbilled = (day: Order): number =>
  Math.round(((day.unavailable?.[0] ?? 0) * deductedUnavailablePrice(day)) / (day.unavailablePrice || 1));

/** The units of a day that its purchase must not charge for. */
export const countMissing = (day: Order): number =>
  voidedStatuses.includes(day.status) ? day.products[0]!.quantity : countUnbilled(day);
