import { fieldOp } from '#domain/cloud/values';
import {
  combinePurchases,
  findPaidPlan,
  type Membership,
  type MembershipPurchase,
} from '#domain/membership/membership';
import { voidedStatuses } from '#domain/order/order-status';
import { onWrite } from '#backend/engine/store/trigger';
import { loadPricingContext } from '../orders/checkout/order-settings.ts';

/** Starts a membership when its order is fully paid in any way, and takes it back when the order is refunded. */
export const syncMembership = onWrite('orders/{id}', async ({ before, after: order, ids }, tx) => {
  if (!before?.ledger || !order) return;
  const [terms, termsBefore] = [findPaidPlan(order), findPaidPlan(before)];
  // An earlier version started the plan of an order that was still pending, so its end does not show in the order.
  const isCalledOff = voidedStatuses.includes(order.status) && !voidedStatuses.includes(before.status);
  if (!terms === !termsBefore && !isCalledOff) return;
  const [orderDocId] = ids as [string];
  const uid = order.userId;
  const user = await tx.read(`users/${uid}`);
  const earlier = user?.membership?.purchases ?? [];
  const others = earlier.filter(({ orderId }) => orderId !== orderDocId);
  const listed = earlier.find(({ orderId }) => orderId === orderDocId);
  const { usedMembership: used } = order.ledger ?? {};
  const { timeZone } = await loadPricingContext(uid, tx.now, tx);
  // Staff have found that the payment has not arrived. A plan that has run out is no longer listed.
  const isUnpaidAgain = termsBefore && !terms && !order.payment.completed;
  if (isUnpaidAgain || used)
    await tx.update(`orders/${orderDocId}`, {
      'ledger.usedMembership': isUnpaidAgain
        ? { from: listed ? startOf(listed, earlier, timeZone, tx.now) : order.createdAt, to: tx.now }
        : fieldOp.delete,
    });
  // Refunding a plan that has run out leaves a later membership as it is.
  if (!user || (!terms && !listed)) return;

  // What was used goes before the other purchases, because a plan that begins during another one extends it as a whole.
  const othersSince = startOfRunning(others, timeZone, tx.now);
  const usedTime = used ? Math.min(+used.to, +othersSince) - +used.from : 0;
  const paidAt = listed?.paidAt ?? (usedTime > 0 ? new Date(+othersSince - usedTime) : tx.now);
  const purchases = terms
    ? [...others, { orderId: orderDocId, paidAt, terms }].sort((a, b) => +a.paidAt - +b.paidAt)
    : others;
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

/** When the purchase began to count, at the latest now. Until the ones before it have run out, it only extends them. */
function startOf(
  purchase: MembershipPurchase,
  purchases: readonly MembershipPurchase[],
  timeZone: string,
  now: Date,
): Date {
  const before = combinePurchases(purchases.slice(0, purchases.indexOf(purchase)), timeZone);
  const extendedFrom = before ? +new Date(before.validTill) : 0;
  return new Date(Math.min(+now, Math.max(+purchase.paidAt, extendedFrom)));
}

/** Since when the purchases have made the customer a member without a gap. Now, if they don't. */
function startOfRunning(purchases: readonly MembershipPurchase[], timeZone: string, now: Date): Date {
  const planConfig = combinePurchases(purchases, timeZone);
  if (!planConfig || new Date(planConfig.validTill) <= now) return now;
  const extendsNone = (purchase: MembershipPurchase) =>
    +startOf(purchase, purchases, timeZone, now) === +purchase.paidAt;
  return purchases.findLast(extendsNone)?.paidAt ?? now;
}
