import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { amountOwed, refundableAmount, remainingPaid } from '#domain/order/order-balance';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { referrerReward } from '#domain/wallet/referral-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { translate } from '#backend/services/translate';
import { creditWallet } from '../../wallet/credit.ts';
import { describeOrderEntry } from '../order-number.ts';

/** Makes the wallet credits of a delivered order: the refund for unavailable items, cashback and referral bonus. */
export const onOrderDelivered = onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => {
  if (!before || before.status === 'Delivered' || after?.status !== 'Delivered') return;
  const customer = await tx.read(`users/${after.userId}`);
  if (!customer || after.orderType === 'subscription') return;
  const order = { ...after, id: id! };
  await refundUnavailable(order, tx);
  if (amountOwed(order) <= 0) return;
  await creditCashback(order, tx);
  if (customer.referrer) await creditReferrer(customer.referrer.userId, order, tx);
});

/**
 * Refunds what was paid above the price of the supplied items, and never more than was paid. Cashback is never turned into
 * money.
 */
async function refundUnavailable(order: WithId<Order>, tx: Transaction): Promise<void> {
  const paid = refundableAmount(order);
  const transferred = sum(Object.values(order.ledger?.transferred ?? {}));
  const overpaid = Math.min(paid, roundMoney(paid + transferred - amountOwed(order)));
  if (!order.unavailablePrice || overpaid <= 0) return;
  const message = await describeOrderEntry(['SHARED', 'unavailable_products'], order, tx);
  const balance = Math.min(overpaid, roundMoney(paid - remainingPaid(order).cashback));
  const credits = { balance, cashback: roundMoney(overpaid - balance) };
  for (const to of ['balance', 'cashback'] as const) {
    const id = `unavailable-${order.id}-${to}`;
    if (credits[to] > 0) await creditWallet(order.userId, { id, to, amount: credits[to], message }, tx);
  }
  await tx.update(`orders/${order.id}`, { 'ledger.refunded.onDelivery': overpaid });
}

/** Applies the highest rule that the order reaches and the customer has not used up. */
async function creditCashback(order: WithId<Order>, tx: Transaction): Promise<void> {
  if ((await tx.read('settings/wallet'))?.active === false) return;
  const { id, userId } = order;
  const rules = (await tx.list('settings/wallet/cashbacks'))
    .filter(({ orderAmount, cashback }) => orderAmount <= amountOwed(order) && cashback > 0)
    .sort((a, b) => b.orderAmount - a.orderAmount);
  for (const rule of rules) {
    const usage = `settings/wallet/cashbacks/${rule.id}/usage` as const;
    const uses = await tx.list(usage, { where: [['userId', '==', userId]] });
    if (uses.length >= rule.perUser) continue;
    await tx.set(`${usage}/${id}`, { userId });
    const message = await describeOrderEntry(['WALLET_SETTINGS', 'cashback'], order, tx);
    return creditWallet(userId, { id: `cashback-${id}`, to: 'cashback', amount: rule.cashback, message }, tx);
  }
}

/** Rewards the referrer once per friend, and for at most `cashbackCount` friends. */
async function creditReferrer(referrerId: string, order: Order, tx: Transaction): Promise<void> {
  const settings = await tx.read('settings/referral');
  const amount = referrerReward(settings, amountOwed(order));
  if (!amount || !(await tx.read(`users/${referrerId}`))) return;
  const rewards = `users/${referrerId}/referralRewards` as const;
  const rewarded = await tx.list(rewards);
  const isUsedUp = rewarded.length >= (settings?.cashbackCount ?? 1);
  if (isUsedUp || rewarded.some(({ id }) => id === order.userId)) return;
  await tx.set(`${rewards}/${order.userId}`, { amount, createdAt: tx.now });
  const message = await translate('REFERRAL_SETTINGS', 'cashback_for_referrer', tx);
  await creditWallet(referrerId, { id: `referral_${order.userId}`, to: 'cashback', amount, message }, tx);
}
