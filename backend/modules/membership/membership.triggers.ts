import { combinePurchases, findPaidPlan, type Membership } from '#domain/membership/membership';
import { voidedStatuses } from '#domain/order/order-status';
import { onWrite } from '#backend/engine/store/trigger';
import { loadPricingContext } from '../orders/checkout/order-settings.ts';

/** Starts a membership when its order is fully paid in any way, and takes it back when the order is refunded. */
export const syncMembership = onWrite('orders/{id}', async ({ before, after: order, ids }, tx) => {
  if (!before?.ledger || !order) return;
  const terms = findPaidPlan(order);
  // An earlier version started the plan of an order that was still pending, so its end does not show in the order.
  const isCalledOff = voidedStatuses.includes(order.status) && !voidedStatuses.includes(before.status);
  if (!terms === !findPaidPlan(before) && !isCalledOff) return;
  const [orderDocId] = ids as [string];
  const uid = order.userId;
  const user = await tx.read(`users/${uid}`);
  const earlier = user?.membership?.purchases ?? [];
  const others = earlier.filter(purchase => purchase.orderId !== orderDocId);
  // Refunding a plan that has run out leaves a later membership as it is.
  if (!user || (!terms && others.length === earlier.length)) return;

  // It is there already if staff have found that the payment has arrived after all.
  const paidAt = earlier.find(({ orderId }) => orderId === orderDocId)?.paidAt ?? tx.now;
  const purchases = terms
    ? [...others, { orderId: orderDocId, paidAt, terms }].sort((a, b) => +a.paidAt - +b.paidAt)
    : others;
  const { timeZone } = await loadPricingContext(uid, tx.now, tx);
  const planConfig = combinePurchases(purchases, timeZone);
  const isRunning = planConfig && new Date(planConfig.validTill) > tx.now;
  const membership: Membership = isRunning
    ? { isMember: true, planConfig, purchases }
    : { isMember: false, planConfig: {} };
  await tx.update(`users/${uid}`, { membership });
  if (!isRunning) return;
  const { validTill } = planConfig;
  await tx.enqueue('endMembership', { uid, validTill }, new Date(validTill));
});
