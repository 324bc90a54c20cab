import { isDeepStrictEqual } from 'node:util';
import { fieldOp, type WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { voidedStatuses } from '#domain/order/order-status';
import { isBillable, orderBalance, priceNotDue } from '#domain/order/order-balance';
import { roundMoney } from '#domain/pricing/round-money';
import { hasOrderedDays } from '#domain/subscription/ordered-days';
import { listPurchasedPlans, pickRecipient } from '#domain/subscription/product-subscription';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { paidForPlan } from './end-subscription.ts';
import { fundDeliveries } from './fund-deliveries.ts';
import {
  countMissing,
  listPurchasedDeliveries,
  purchasedLineIndex,
  purchasedSubscriptionId,
} from './purchased-deliveries.ts';
import { startSubscription } from './start-subscription.ts';

/**
 * Starts an order's subscriptions when it is paid or set to cash, and ends them when it is called off or they are returned. An order
 * buys each of them once: if staff find that the payment has not arrived, they wait until the order is paid.
 */
export const syncSubscriptions = onWrite('orders/{id}', async ({ before, after: order, ids }, tx) => {
  if (!before?.ledger || !order) return;
  const [purchaseOrderId] = ids as [string];
  const isVoid = voidedStatuses.includes(order.status);
  const hasDeliveries = hasOrderedDays(order);
  for (const plan of listPurchasedPlans(order)) {
    const { index, terms } = plan;
    const id = purchasedSubscriptionId(order, index);
    const path = `subscriptions/${id}` as const;
    const subscription = await tx.read(path);
    // One that its owner or staff have removed must not begin again with the next payment.
    if (isVoid || order.returned?.[index]) await tx.delete(path);
    // Once its last day is ordered, a subscription can be deleted. It must not begin again, either.
    else if (canStart(order) && !canStart(before) && !hasDeliveries && !subscription)
      await startSubscription(id, { ...terms, ...pickRecipient(order), purchaseOrderId }, tx);
    else if (subscription?.ended && orderBalance(order).isPaid !== orderBalance(before).isPaid)
      await tx.update(path, { 'ended.paid': paidForPlan(order, plan) });
    // The reason for the last postponed delivery no longer holds.
    else if (subscription?.postponed?.reason === 'unpaid' && isBillable(order))
      await tx.update(path, { postponed: fieldOp.delete });
  }

  // Cash can be collected after the first deliveries, or never.
  if (!hasDeliveries) return;
  if (
    order.payment.completed !== before.payment.completed ||
    order.payment.mode !== before.payment.mode ||
    !isDeepStrictEqual(before.ledger.paid, order.ledger?.paid)
  ) {
    const days = await listPurchasedDeliveries(purchaseOrderId, order.userId, tx);
    await fundDeliveries(purchaseOrderId, days, tx);
  }
  if (isVoid && !order.payment.completed) await makeDeliveriesDue({ ...order, id: purchaseOrderId }, tx);
});

/** A paid order is still pending if staff have to decide whether they can sell it. */
const canStart = (order: Order): boolean => isBillable(order) && order.status !== 'Pending';

/** The purchase will not pay for its deliveries any more, so each becomes a cash order for what it lacks. */
async function makeDeliveriesDue(purchase: WithId<Order>, tx: Transaction): Promise<void> {
  const ordered = { ...purchase.ledger?.ordered };
  for (const delivery of await listPurchasedDeliveries(purchase.id, purchase.userId, tx)) {
    const { id, totalAmountToPaid, subscription } = delivery;
    const amount = roundMoney(totalAmountToPaid - priceNotDue(delivery) - (subscription!.funded ?? 0));
    if (!amount) continue;
    ordered[purchasedLineIndex(purchase, subscription!.id)]! -=
      delivery.products[0]!.quantity - countMissing(delivery);
    await tx.update(`orders/${id}`, {
      subscription: { id: subscription!.id },
      payment: { completed: false, mode: 'cash', details: { amount } },
    } satisfies Partial<Order>);
  }
  if (!isDeepStrictEqual(ordered, purchase.ledger?.ordered))
    await tx.update(`orders/${purchase.id}`, { 'ledger.ordered': ordered });
}
