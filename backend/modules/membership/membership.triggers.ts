import { combinePurchases, findPaidPlan, type Membership } from '#domain/membership/membership';
import { onWrite } from '#backend/engine/store/trigger';
import { loadPricingContext } from '../orders/checkout/order-settings.ts';

/** Starts a membership when its order is fully paid in any way, and ends it when the order is refunded or unpaid again. */
export const syncMembership = onWrite('orders/{id}', async ({ before, after: order, ids }, tx) => {
  if (!before?.ledger || !order) return;
  const terms = findPaidPlan(order);
  if (!terms === !findPaidPlan(before)) return;
  const [orderDocId] = ids as [string];
  const uid = order.userId;
  const user = await tx.read(`users/${uid}`);
  const earlier = user?.membership?.purchases ?? [];
  const others = earlier.filter(({ orderId }) => orderId !== orderDocId);
  // Refunding a plan that has run out leaves a later membership as it is.
  if (!user || (!terms && others.length === earlier.length)) return;

  const { timeZone } = await loadPricingContext(uid, tx.now, tx);
  const purchases = terms ? [...others, { orderId: orderDocId, paidAt: tx.now, terms }] : others;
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
