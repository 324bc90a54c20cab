import { isDeepStrictEqual } from 'node:util';
import type { Order } from '#domain/order/order';
import { payableStatuses } from '#domain/order/order-status';
import { isBillable, orderBalance } from '#domain/order/order-balance';
import { roundMoney } from '#domain/pricing/round-money';
import { endsSubscriptions } from '#domain/subscription/ends-subscriptions';
import { listPurchasedPlans, pickRecipient } from '#domain/subscription/product-subscription';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { paidForPlan } from './end-subscription.ts';
import { fundDelivery } from './fund-delivery.ts';
import { separateDeliveries } from './purchase-funds.ts';
import { listPurchasedDeliveries, purchasedSubscriptionId } from './purchased-deliveries.ts';
import { startSubscription } from './start-subscription.ts';

/** Starts an order's subscriptions when it is paid or set to cash, and ends them when it is called off or refunded. */
export const syncSubscriptions = onWrite('orders/{id}', async ({ before, after: order, ids }, tx) => {
  if (!before?.ledger || !order) return;
  const [purchaseOrderId] = ids as [string];
  // Staff have found that a payment has not arrived.
  const isUnpaidAgain = isBillable(before) && !isBillable(order);
  const hasEnded = endsSubscriptions(order) || isUnpaidAgain;
  for (const plan of listPurchasedPlans(order)) {
    const { index, terms } = plan;
    const id = purchasedSubscriptionId(order, index);
    const path = `subscriptions/${id}` as const;
    if (hasEnded) await tx.delete(path);
    // An earlier version started it while the order was pending. Its deliveries must not begin again.
    else if (canStart(order) && !canStart(before) && !(await tx.read(path)))
      await startSubscription(id, { ...terms, ...pickRecipient(order), purchaseOrderId }, tx);
    else if (orderBalance(order).isPaid !== orderBalance(before).isPaid && (await tx.read(path))?.ended)
      await tx.update(path, { 'ended.paid': paidForPlan(order, plan) });
  }

  // Cash can be collected after the first deliveries, or never.
  if (!order.ledger?.transferred) return;
  if (hasEnded && !order.payment.completed) {
    await makeDeliveriesDue(purchaseOrderId, order.userId, tx);
    if (isUnpaidAgain) await separateDeliveries({ ...order, id: purchaseOrderId }, tx);
  } else if (
    !hasEnded &&
    (order.payment.completed !== before.payment.completed ||
      !isDeepStrictEqual(before.ledger.paid, order.ledger.paid))
  )
    for (const { id } of await listUnfundedDeliveries(purchaseOrderId, order.userId, tx))
      await fundDelivery(id, purchaseOrderId, tx);
});

/** A paid order is still pending if staff have to decide whether they can sell it. */
const canStart = (order: Order): boolean => isBillable(order) && order.status !== 'Pending';

/** The purchase will not pay for its deliveries any more, so each becomes a cash order for what it lacks. */
async function makeDeliveriesDue(purchaseOrderId: string, uid: string, tx: Transaction): Promise<void> {
  for (const delivery of await listUnfundedDeliveries(purchaseOrderId, uid, tx)) {
    const { id, status, totalAmountToPaid, subscription } = delivery;
    if (!payableStatuses.includes(status)) continue;
    const amount = roundMoney(totalAmountToPaid - (subscription!.funded ?? 0));
    await tx.update(`orders/${id}`, {
      subscription: { id: subscription!.id },
      payment: { completed: false, mode: 'cash', details: { amount } },
    } satisfies Partial<Order>);
  }
}

async function listUnfundedDeliveries(purchaseOrderId: string, uid: string, tx: Transaction) {
  const deliveries = await listPurchasedDeliveries(purchaseOrderId, uid, tx);
  return deliveries.filter(
    ({ subscription, totalAmountToPaid }) => subscription?.funded !== totalAmountToPaid,
  );
}
