import { isDeepStrictEqual } from 'node:util';
import type { Order, OrderStatus } from '#domain/order/order';
import { isBillable } from '#domain/payment/is-payable';
import { pickRecipient, toSubscriptionTerms } from '#domain/subscription/product-subscription';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { fundDelivery } from './fund-delivery.ts';
import { startSubscription } from './start-subscription.ts';

const endingStatuses: readonly OrderStatus[] = ['Cancelled', 'Rejected', 'Returned'];

/** Starts an order's subscriptions when it is paid or set to cash, and ends them when it is called off or returned. */
export const syncSubscriptions = onWrite<Order>('orders/{id}', async ({ before, after: order, ids }, tx) => {
  if (!before?.ledger || !order) return;
  const [purchaseOrderId] = ids as [string];
  const hasEnded = endingStatuses.includes(order.status);
  for (const [index, line] of order.products.entries()) {
    if (line.orderType !== 'subscription') continue;
    const id = `order-${order.orderId!}-${index}`;
    if (hasEnded) await tx.delete(`subscriptions/${id}`);
    else if (isBillable(order) && !isBillable(before))
      await startSubscription(
        id,
        { ...toSubscriptionTerms(line), ...pickRecipient(order), purchaseOrderId },
        tx,
      );
  }
  if (!hasEnded && order.ledger?.transferred && !isDeepStrictEqual(before.ledger?.paid, order.ledger.paid))
    await fundEarlierDeliveries(purchaseOrderId, order.userId, tx);
});

/** Cash can be collected after the first deliveries. */
async function fundEarlierDeliveries(purchaseOrderId: string, uid: string, tx: Transaction): Promise<void> {
  const deliveries = await tx.list<Order>('orders', {
    where: [
      ['userId', '==', uid],
      ['subscription.purchaseOrderId', '==', purchaseOrderId],
    ],
  });
  for (const { id, subscription, totalAmountToPaid } of deliveries)
    if (subscription?.funded !== totalAmountToPaid) await fundDelivery(id, purchaseOrderId, tx);
}
