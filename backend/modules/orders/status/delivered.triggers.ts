import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { orderBalance } from '#domain/order/order-balance';
import { hasUsesLeft } from '#domain/pricing/has-uses-left';
import { reachesMinimum } from '#domain/pricing/reaches-minimum';
import { readSettings } from '#domain/settings/read-settings';
import { referrerReward } from '#domain/wallet/referral-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { translateFor } from '#backend/services/translate';
import { canEarnReward } from '../../referral/reward-limit.ts';
import { creditWallet } from '../../wallet/credit.ts';
import { describeOrderEntry } from '../order-number.ts';
import { creditRefund } from '../refund.ts';

/**
 * Refunds the unavailable items of an order on delivery, and rewards the purchase once it is delivered and paid. What it has
 * earned stays, whatever becomes of the payment.
 */
export const onOrderDelivered = onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => {
  if (!before || after?.status !== 'Delivered') return;
  const isPaidNow = after.payment.completed && !before.payment.completed;
  if (before.status === 'Delivered' && !isPaidNow) return;
  const customer = await tx.read(`users/${after.userId}`);
  if (!customer) return;
  const order = { ...after, id: id! };
  const { price, refund } = orderBalance(order);
  const options = { occasion: 'onDelivery', label: ['SHARED', 'unavailable_products'] } as const;
  await creditRefund(order, refund, options, tx);
  // The purchase of a subscription was rewarded as a whole.
  if (after.orderType === 'subscription' || !after.payment.completed || price <= 0) return;
  if (after.ledger?.rewarded) return;
  await tx.update(`orders/${order.id}`, { 'ledger.rewarded': true });
  await creditCashback(order, price, tx);
  const referrerId = customer.referrer?.userId;
  if (referrerId) await creditReferrer(referrerId, order, price, tx);
});

/** Applies the highest rule that the order reaches and the customer has not used up. */
async function creditCashback(order: WithId<Order>, price: number, tx: Transaction): Promise<void> {
  if (!(await readSettings(tx, 'settings/wallet')).active) return;
  const { id, userId } = order;
  const rules = (await tx.list('settings/wallet/cashbacks'))
    .filter(({ orderAmount, cashback }) => reachesMinimum(price, orderAmount) && cashback > 0)
    .sort((a, b) => b.orderAmount - a.orderAmount);
  for (const rule of rules) {
    const usage = `settings/wallet/cashbacks/${rule.id}/usage` as const;
    const uses = await tx.list(usage, { where: [['userId', '==', userId]] });
    if (!hasUsesLeft(uses.length, rule.perUser)) continue;
    await tx.set(`${usage}/${id}`, { userId });
    const message = await describeOrderEntry(['WALLET_SETTINGS', 'cashback'], order, tx);
    return creditWallet(userId, { to: 'cashback', amount: rule.cashback, message }, tx);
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
  await tx.set(reward, { amount, createdAt: tx.now });
  const message = await translateFor(referrerId, 'WALLET_SERVICE', 'referral_bonus', tx);
  await creditWallet(referrerId, { to: 'cashback', amount, message }, tx);
}

async function canRewardFor(friendId: string, referrerId: string, tx: Transaction): Promise<boolean> {
  if (!(await tx.read(`users/${referrerId}`))) return false;
  if (await tx.read(`users/${referrerId}/referralRewards/${friendId}`)) return false;
  return canEarnReward(referrerId, tx);
}
