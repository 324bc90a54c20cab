import type { WithId } from '#domain/cloud/values';
import { suppliedGoods } from '#domain/order/goods-to-deliver';
import type { Order } from '#domain/order/order';
import { hasSettledPayment, orderBalance } from '#domain/order/order-balance';
import { isOpenOrder } from '#domain/order/order-status';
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
  if (after.status !== 'Delivered' && !revocation) return;
  const customer = await tx.read(`users/${after.userId}`);
  if (!customer) return;
  const order = { ...after, id: id! };
  const referrerId = customer.referrer?.userId;
  if (revocation) return revokeRewards(order, referrerId, revocation, tx);
  const { price, refund } = orderBalance(order);
  const isPaidNow = hasSettledPayment(after) && !hasSettledPayment(before);
  // Staff can accept a payment that includes these items after the delivery.
  if (before.status !== 'Delivered' || isPaidNow) {
    const options = { occasion: 'onDelivery', label: ['SHARED', 'unavailable_products'] } as const;
    await creditRefund(order, refund, options, tx);
  }
  // The purchase of a subscription was rewarded as a whole.
  if (after.orderType === 'subscription') return;
  const wasRewarded = before.status === 'Delivered' && hasSettledPayment(before);
  // Staff have found that the payment has not arrived.
  if (wasRewarded && !hasSettledPayment(after))
    return revokeRewards(order, referrerId, PAYMENT_NOT_RECEIVED, tx);
  if (!hasSettledPayment(after) || wasRewarded || price <= 0) return;
  await creditCashback(order, price, tx);
  if (referrerId) await creditReferrer(referrerId, order, price, tx);
});

/**
 * Why a purchase without goods, such as a membership, earns nothing after all. It is complete as soon as it is paid, so staff can
 * only return it, or find that the payment has not arrived.
 */
function findRevocation(before: Order, after: Order): EntryLabel | undefined {
  if (!['Delivered', 'Returned'].includes(before.status) || suppliedGoods(after).length) return undefined;
  if (isOpenOrder(after)) return PAYMENT_NOT_RECEIVED;
  return after.status === 'Returned' && orderBalance(after).price === 0 ? ['SHARED', 'returned'] : undefined;
}

/** Applies the highest rule that the order reaches and the customer has not used up. */
async function creditCashback(order: WithId<Order>, price: number, tx: Transaction): Promise<void> {
  if (!(await readSettings(tx, 'settings/wallet')).active) return;
  const { id, userId } = order;
  const rules = (await tx.list('settings/wallet/cashbacks'))
    .filter(({ orderAmount, cashback }) => orderAmount <= price && cashback > 0)
    .sort((a, b) => b.orderAmount - a.orderAmount);
  for (const rule of rules) {
    const usage = `settings/wallet/cashbacks/${rule.id}/usage` as const;
    const uses = await tx.list(usage, { where: [['userId', '==', userId]] });
    if (uses.length >= rule.perUser) continue;
    const { cashback: amount } = rule;
    await tx.set(`${usage}/${id}`, { userId, amount });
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
  if (!amount || !(await tx.read(`users/${referrerId}`))) return;
  const rewards = `users/${referrerId}/referralRewards` as const;
  const rewarded = await tx.list(rewards);
  const isUsedUp = rewarded.length >= (settings.cashbackCount ?? 1);
  if (isUsedUp || rewarded.some(({ id }) => id === order.userId)) return;
  await tx.set(`${rewards}/${order.userId}`, { amount, createdAt: tx.now, orderDocId: order.id });
  const message = await translateFor(referrerId, 'WALLET_SERVICE', 'referral_bonus', tx);
  await creditWallet(referrerId, { to: 'cashback', amount, message }, tx);
}

/** Takes the order's rewards back, as far as they have not been spent. A later payment earns them again. */
async function revokeRewards(
  order: WithId<Order>,
  referrerId: string | undefined,
  reason: EntryLabel,
  tx: Transaction,
): Promise<void> {
  const { id, userId } = order;
  for (const rule of await tx.list('settings/wallet/cashbacks')) {
    const usage = `settings/wallet/cashbacks/${rule.id}/usage/${id}` as const;
    const used = await tx.read(usage);
    if (!used) continue;
    await tx.delete(usage);
    await debitReward(userId, used.amount ?? rule.cashback, { order, reason }, tx);
  }
  const reward = referrerId && (await tx.read(`users/${referrerId}/referralRewards/${userId}`));
  if (!reward || reward.orderDocId !== id) return;
  await tx.delete(`users/${referrerId}/referralRewards/${userId}`);
  await debitReward(referrerId, reward.amount, { order, reason }, tx);
}

async function debitReward(
  uid: string,
  earned: number,
  { order, reason }: { order: Order; reason: EntryLabel },
  tx: Transaction,
): Promise<void> {
  const amount = Math.min(earned, (await tx.read(`users/${uid}`))?.wallet?.cashback ?? 0);
  const message = await describeOrderEntry(reason, order, tx);
  if (amount > 0) await debitWallet(uid, { from: 'cashback', amount, message }, tx);
}
