import { needsDeliveryTime } from '#domain/delivery/delivery-methods';
import { markUnavailable } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { orderBalance, totalOf } from '#domain/order/order-balance';
import { isReadyToComplete } from '#domain/order/ready-to-complete';
import { listPurchasedPlans } from '#domain/subscription/product-subscription';
import { hasDeliveriesLeft } from '#domain/subscription/subscription-progress';
import { defineJob } from '#backend/engine/store/job';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { recordReportedPayment } from '../../payments/order/record-payment.ts';
import { purchasedSubscriptionId } from '../../subscriptions/purchased-deliveries.ts';
import { sendOrderLink } from './send-order-link.ts';

/** Queues the completion of an order with nothing to deliver. It is a job, because a payment saves its order in several steps. */
export const detectCompletedOrder = onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => {
  if (after && isReadyToComplete(after) && !(before && isReadyToComplete(before)))
    await tx.enqueue('completeOrder', id!);
});

/** Queues the completion of a subscription's purchase when the last day has been ordered. */
export const detectLastDelivery = onWrite('subscriptions/{id}', async ({ before, after }, tx) => {
  if (before?.purchaseOrderId && hasDeliveriesLeft(before) && !(after && hasDeliveriesLeft(after)))
    await tx.enqueue('completeOrder', before.purchaseOrderId);
});

/** Completes an order with nothing to deliver, which refunds and rewards what a delivery would. */
export const completeOrder = defineJob('completeOrder', async orderDocId => async tx => {
  const path = `orders/${orderDocId}` as const;
  const stored = await tx.read(path);
  if (!stored || !isReadyToComplete(stored)) return;
  const missing = markMissingGoods(stored);
  const order = { ...stored, ...missing, id: orderDocId };
  const isRefunded = totalOf(orderBalance(order).refund) > 0;
  // A refund does not wait for the last day of a subscription.
  if (!isRefunded && (await hasSubscriptionDaysLeft(order, tx))) return;
  if (missing) await tx.update(path, missing);
  // The wallet has paid for all that is left of an order that was set to cash.
  if (!order.payment.completed) await recordReportedPayment(order, tx);
  await tx.update(path, { status: 'Delivered' });
  // Customers get no note about the delivery of an order without goods, but are still waiting for those they have paid.
  if (isRefunded) await sendOrderLink(order, ['SHARED', 'unavailable_products'], tx);
});

/** None of the goods come: neither those that vendors have cancelled, nor free products, which come only with others. */
function markMissingGoods(order: Order): Partial<Order> | undefined {
  const { products, unavailable = {} } = order;
  const counts = products.map((line, index) =>
    needsDeliveryTime([line]) ? line.quantity : (unavailable[index] ?? 0),
  );
  const isMarked = counts.every((count, index) => count === (unavailable[index] ?? 0));
  return isMarked ? undefined : markUnavailable(order, Object.fromEntries(counts.entries()));
}

/** Until the last day is ordered, staff can cancel the purchase, which refunds exactly the days that are left. */
async function hasSubscriptionDaysLeft(order: Order, tx: Transaction): Promise<boolean> {
  for (const { index } of listPurchasedPlans(order)) {
    const subscription = await tx.read(`subscriptions/${purchasedSubscriptionId(order, index)}`);
    if (subscription && hasDeliveriesLeft(subscription)) return true;
  }
  return false;
}
