import { fieldOp, type WithId } from '#domain/cloud/values';
import { suppliedGoods } from '#domain/order/goods-to-deliver';
import type { Order, OrderLedger } from '#domain/order/order';
import { hasSettledPayment, orderBalance } from '#domain/order/order-balance';
import { isOpenOrder } from '#domain/order/order-status';
import { hasUsesLeft } from '#domain/pricing/has-uses-left';
import { reachesMinimum } from '#domain/pricing/reaches-minimum';
import { readSettings } from '#domain/settings/read-settings';
import { referrerReward } from '#domain/wallet/referral-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { translateFor } from '#backend/services/translate';
import { creditWallet } from '../../wallet/credit.ts';
import { debitWallet } from '../../wallet/debit.ts';
import { describeOrderEntry, type EntryLabel } from '../order-number.ts';
import { creditRefund } from '../refund.ts';

const PAYMENT_NOT_RECEIVED: EntryLabel = ['ORDER_DETAILS', 'payment_not_received'];

/** Refunds the unavailable items of an order on delivery, and rewards the purchase once it is delivered and paid. */
export const onOrderDelivered = onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => {
  if (!before || !after) return;
  const revocation = findRevocation(before, after);
  const isPaidNow = earnsRewards(after) && !earnsRewards(before);
  // Once the order is returned, a payment earns only what it had earned before.
  const regained = after.status === 'Returned' && isPaidNow ? after.ledger?.revokedRewards : undefined;
  if (after.status !== 'Delivered' && !revocation && !regained) return;
  const customer = await tx.read(`users/${after.userId}`);
  if (!customer) return;
  const order = { ...after, id: id! };
  const referrerId = customer.referrer?.userId;
  if (revocation) return revokeRewards(order, referrerId, revocation, tx);
  if (regained) return restoreRewards(order, referrerId, regained, tx);
  const { price, refund } = orderBalance(order);
  // Staff can accept a payment that includes these items after the delivery.
  if (before.status !== 'Delivered' || isPaidNow) {
    const options = { occasion: 'onDelivery', label: ['SHARED', 'unavailable_products'] } as const;
    await creditRefund(order, refund, options, tx);
  }
  // The purchase of a subscription was rewarded as a whole.
  if (after.orderType === 'subscription') return;
  const wasRewarded = before.status === 'Delivered' && hasSettledPayment(before);
  if (!hasSettledPayment(after) || wasRewarded || price <= 0) return;
  if (after.ledger?.revokedRewards) return restoreRewards(order, referrerId, after.ledger.revokedRewards, tx);
  await creditCashback(order, price, tx);
  if (referrerId) await creditReferrer(referrerId, order, price, tx);
});

/** A returned order has to be paid only as far as its customer has kept it. */
const earnsRewards = (order: Order): boolean =>
  order.status === 'Returned' ? orderBalance(order).isPaid : hasSettledPayment(order);

/**
 * Why a purchase earns nothing after all: staff have found that the payment has not arrived, or have taken back one without goods,
 * such as a membership.
 */
function findRevocation(before: Order, after: Order): EntryLabel | undefined {
  if (!['Delivered', 'Returned'].includes(before.status)) return undefined;
  // The days of a subscription earn nothing themselves.
  if (after.orderType !== 'subscription' && earnsRewards(before) && !earnsRewards(after))
    return PAYMENT_NOT_RECEIVED;
  if (suppliedGoods(after).length) return undefined;
  if (isOpenOrder(after)) return PAYMENT_NOT_RECEIVED;
  return after.status === 'Returned' && orderBalance(after).price === 0 ? ['SHARED', 'returned'] : undefined;
}

/** Applies the highest rule that the order reaches and the customer has not used up. */
async function creditCashback(order: WithId<Order>, price: number, tx: Transaction): Promise<void> {
  if (!(await readSettings(tx, 'settings/wallet')).active) return;
  const { id, userId } = order;
  const rules = (await tx.list('settings/wallet/cashbacks'))
    .filter(({ orderAmount, cashback }) => reachesMinimum(price, orderAmount) && cashback > 0)
    .sort((a, b) => b.orderAmount - a.orderAmount);
  for (const rule of rules) {
    if (await isUsedUp(rule.id, userId, tx)) continue;
    const { cashback: amount } = rule;
    await tx.set(`settings/wallet/cashbacks/${rule.id}/usage/${id}`, { userId, amount });
    if (order.ledger) await tx.update(`orders/${id}`, { 'ledger.cashbackRule': rule.id });
    const message = await describeOrderEntry(['WALLET_SETTINGS', 'cashback'], order, tx);
    return creditWallet(userId, { to: 'cashback', amount, message }, tx);
  }
}

/** Rewards the referrer once per friend, and for at most `cashbackCount` friends. */
async function creditReferrer(
  referrerId: string,
  order: WithId<Order>,
  price: number,
  tx: Transaction,
): Promise<void> {
  const settings = await readSettings(tx, 'settings/referral');
  const amount = referrerReward(settings, price);
  if (!amount || !(await canRewardFor(order.userId, referrerId, tx))) return;
  const reward = `users/${referrerId}/referralRewards/${order.userId}` as const;
  await tx.set(reward, { amount, createdAt: tx.now, orderDocId: order.id });
  const message = await translateFor(referrerId, 'WALLET_SERVICE', 'referral_bonus', tx);
  await creditWallet(referrerId, { to: 'cashback', amount, message }, tx);
}

async function canRewardFor(friendId: string, referrerId: string, tx: Transaction): Promise<boolean> {
  if (!(await tx.read(`users/${referrerId}`))) return false;
  const { cashbackCount } = await readSettings(tx, 'settings/referral');
  const rewarded = await tx.list(`users/${referrerId}/referralRewards`);
  return rewarded.length < (cashbackCount ?? 1) && rewarded.every(({ id }) => id !== friendId);
}

/**
 * Gives back what a missing payment has taken back. The rules can have changed since, and what the customer had spent by then
 * must not be credited twice.
 */
async function restoreRewards(
  order: WithId<Order>,
  referrerId: string | undefined,
  { cashback, referral }: NonNullable<OrderLedger['revokedRewards']>,
  tx: Transaction,
): Promise<void> {
  const { id, userId } = order;
  await tx.update(`orders/${id}`, { 'ledger.revokedRewards': fieldOp.delete });
  // Other orders can have earned them instead meanwhile.
  if (cashback && !(await isUsedUp(cashback.ruleId, userId, tx))) {
    const { ruleId, earned, debited: amount } = cashback;
    await tx.set(`settings/wallet/cashbacks/${ruleId}/usage/${id}`, { userId, amount: earned });
    const message = await describeOrderEntry(['WALLET_SETTINGS', 'cashback'], order, tx);
    if (amount > 0) await creditWallet(userId, { to: 'cashback', amount, message }, tx);
  }
  if (!referral || !referrerId || !(await canRewardFor(userId, referrerId, tx))) return;
  const { earned, debited: amount } = referral;
  await tx.set(`users/${referrerId}/referralRewards/${userId}`, {
    amount: earned,
    createdAt: tx.now,
    orderDocId: id,
  });
  const message = await translateFor(referrerId, 'WALLET_SERVICE', 'referral_bonus', tx);
  if (amount > 0) await creditWallet(referrerId, { to: 'cashback', amount, message }, tx);
}

async function isUsedUp(ruleId: string, userId: string, tx: Transaction): Promise<boolean> {
  const rule = await tx.read(`settings/wallet/cashbacks/${ruleId}`);
  const uses = await tx.list(`settings/wallet/cashbacks/${ruleId}/usage`, {
    where: [['userId', '==', userId]],
  });
  return rule !== undefined && !hasUsesLeft(uses.length, rule.perUser);
}

/** Takes the order's rewards back, as far as they have not been spent. A later payment earns them again. */
async function revokeRewards(
  order: WithId<Order>,
  referrerId: string | undefined,
  reason: EntryLabel,
  tx: Transaction,
): Promise<void> {
  const { id, userId, ledger } = order;
  const revoked: OrderLedger['revokedRewards'] = {};
  const rules = await tx.list('settings/wallet/cashbacks');
  // Earlier versions did not keep which rule it was.
  for (const ruleId of ledger?.cashbackRule ? [ledger.cashbackRule] : rules.map(({ id }) => id)) {
    const usage = `settings/wallet/cashbacks/${ruleId}/usage/${id}` as const;
    const used = await tx.read(usage);
    if (!used) continue;
    await tx.delete(usage);
    const earned = used.amount ?? rules.find(({ id }) => id === ruleId)?.cashback ?? 0;
    const debited = await debitReward(userId, earned, { order, reason }, tx);
    revoked.cashback = { ruleId, earned, debited };
  }
  const reward = referrerId && (await tx.read(`users/${referrerId}/referralRewards/${userId}`));
  if (reward && reward.orderDocId === id) {
    await tx.delete(`users/${referrerId}/referralRewards/${userId}`);
    const debited = await debitReward(referrerId, reward.amount, { order, reason }, tx);
    revoked.referral = { earned: reward.amount, debited };
  }
  // An order that had earned nothing earns nothing with the next payment, either. A later change must not overwrite this.
  if (Object.keys(revoked).length || (ledger && !ledger.revokedRewards))
    await tx.update(`orders/${id}`, { 'ledger.revokedRewards': revoked });
}

/** Returns how much of it the balance still covered. */
async function debitReward(
  uid: string,
  earned: number,
  { order, reason }: { order: Order; reason: EntryLabel },
  tx: Transaction,
): Promise<number> {
  const amount = Math.min(earned, (await tx.read(`users/${uid}`))?.wallet?.cashback ?? 0);
  const message = await describeOrderEntry(reason, order, tx);
  if (amount > 0) await debitWallet(uid, { from: 'cashback', amount, message }, tx);
  return amount;
}
