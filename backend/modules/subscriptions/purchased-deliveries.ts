import type { Order } from '#domain/order/order';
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
