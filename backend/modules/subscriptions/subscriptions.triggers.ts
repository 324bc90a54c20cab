import { isDeepStrictEqual } from 'node:util';
import { fieldOp } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { payableStatuses } from '#domain/order/order-status';
import { hasSettledPayment, isBillable, orderBalance } from '#domain/order/order-balance';
import { roundMoney } from '#domain/pricing/round-money';
import { findPaymentObstacle } from '#domain/subscription/delivery-obstacle';
import { endsSubscriptions } from '#domain/subscription/ends-subscriptions';
import {
  listPurchasedPlans,
  pickRecipient,
  type ProductSubscription,
} from '#domain/subscription/product-subscription';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { paidForPlan } from './end-subscription.ts';
import { fundDelivery } from './fund-delivery.ts';
import { listPurchasedDeliveries, purchasedSubscriptionId } from './purchased-deliveries.ts';
import { startSubscription } from './start-subscription.ts';

/**
 * Starts an order's subscriptions when it is paid or set to cash, and ends them when it is called off or refunded. An order buys
 * each of them once: if staff find after the first delivery that the payment has not arrived, they wait until the order is paid,
 * and then go on.
 */
export const syncSubscriptions = onWrite('orders/{id}', async ({ before, after: order, ids }, tx) => {
  if (!before?.ledger || !order) return;
  const [purchaseOrderId] = ids as [string];
  const hasEnded = endsSubscriptions(order);
  const hasDeliveries = order.ledger?.transferred !== undefined;
  const isUnpaidAgain = isBillable(before) && !isBillable(order);
  const obstacle = findPaymentObstacle(order);
  for (const plan of listPurchasedPlans(order)) {
    const { index, terms } = plan;
    const id = purchasedSubscriptionId(order, index);
    const path = `subscriptions/${id}` as const;
    const subscription = await tx.read(path);
    // One that its owner or staff have removed must not begin again with the next payment.
    if (hasEnded || (isUnpaidAgain && !hasDeliveries && !subscription?.ended)) await tx.delete(path);
    // An earlier version started it while the order was pending. Its deliveries must not begin again.
    else if (canStart(order) && !canStart(before) && !hasDeliveries && !subscription)
      await startSubscription(id, { ...terms, ...pickRecipient(order), purchaseOrderId }, tx);
    else if (subscription?.ended && orderBalance(order).isPaid !== orderBalance(before).isPaid)
      await tx.update(path, { 'ended.paid': paidForPlan(order, plan) });
    // The subscription gives the payment as the reason for a postponed delivery, and the payment has changed.
    else if (isAboutPayment(subscription?.postponed) && obstacle !== findPaymentObstacle(before))
      await tx.update(path, obstacle ? { 'postponed.reason': obstacle } : { postponed: fieldOp.delete });
  }

  // Cash can be collected after the first deliveries, or never.
  if (!hasDeliveries) return;
  if (hasEnded) {
    if (!hasSettledPayment(order)) await makeDeliveriesDue(purchaseOrderId, order.userId, tx);
  } else if (
    hasSettledPayment(order) !== hasSettledPayment(before) ||
    order.payment.mode !== before.payment.mode ||
    !isDeepStrictEqual(before.ledger.paid, order.ledger?.paid)
  )
    for (const { id } of await listUnfundedDeliveries(purchaseOrderId, order.userId, tx))
      await fundDelivery(id, purchaseOrderId, tx);
});

const isAboutPayment = (postponed: ProductSubscription['postponed']): boolean =>
  postponed?.reason === 'payment' || postponed?.reason === 'unpaid';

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
