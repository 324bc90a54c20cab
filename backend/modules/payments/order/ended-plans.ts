import { isDeepStrictEqual } from 'node:util';
import type { Update } from '#domain/cloud/document-types';
import { fieldOp, type WithId } from '#domain/cloud/values';
import { findPaidPlan } from '#domain/membership/membership';
import type { EndedPlans, Order, PaymentState } from '#domain/order/order';
import { heldAmounts, isBillable } from '#domain/order/order-balance';
import { payableStatuses } from '#domain/order/order-status';
import { debitedShares } from '#domain/payment/wallet-shares';
import { roundMoney } from '#domain/pricing/round-money';
import { listPurchasedPlans } from '#domain/subscription/product-subscription';
import type { Transaction } from '#backend/engine/store/transaction';
import { removePaymentPrompts } from '../../chat/send-shop-message.ts';
import { findLostReservation } from '../../orders/reserve-again.ts';
import {
  listPurchasedDeliveries,
  purchasedSubscriptionId,
} from '../../subscriptions/purchased-deliveries.ts';
import { resumeSubscription } from '../../subscriptions/start-subscription.ts';
import { debitShares } from './settle-order.ts';

const orderFields = [
  ...(['payment', 'partialPayment', 'extraChargeOnPayment', 'walletAmount', 'cashbackAmount'] as const),
  ...(['totalAmountToPaid', 'unavailableRefund', 'subscription', 'claim'] as const),
] satisfies (keyof PaymentState['order'])[];
const ledgerFields = [
  ...(['paid', 'transferred', 'returned', 'refunded', 'paidTwice', 'recorded'] as const),
] satisfies (keyof PaymentState['ledger'])[];

function pick<T extends object, Name extends keyof T>(source: T, names: readonly Name[]): Pick<T, Name> {
  const present = names.filter(name => source[name] !== undefined);
  return Object.fromEntries(present.map(name => [name, source[name]])) as Pick<T, Name>;
}

const readState = (order: Order): PaymentState => ({
  order: pick(order, orderFields),
  ledger: pick(order.ledger!, ledgerFields),
  progress: pick(order, ['status', 'timeline']),
});

/**
 * What was paid, claimed or agreed since would get lost if this differed. A payment that was only begun, or taken back, leaves
 * other fields behind.
 */
const readMoney = ({ order, ledger }: Pick<PaymentState, 'order' | 'ledger'>) => {
  const { payment, totalAmountToPaid, unavailableRefund = 0, claim } = order;
  const { refunded = {}, paidTwice = 0 } = ledger;
  const terms = { completed: payment.completed, mode: payment.mode, totalAmountToPaid, unavailableRefund };
  return { ...terms, claim, held: heldAmounts({ ledger }), refunded, paidTwice };
};

/**
 * Makes a payment of the order count as not arrived, and keeps what this ends: the plans that the order had bought, with the
 * deliveries that they have had so far.
 */
export async function keepEndedPlans(
  order: WithId<Order>,
  tx: Transaction,
  refuse: () => Promise<void>,
): Promise<void> {
  if (!isBillable(order)) return refuse();
  const { id, userId } = order;
  const days = await listPurchasedDeliveries(id, userId, tx);
  const plans = listPurchasedPlans(order).map(({ index }) => purchasedSubscriptionId(order, index));
  const subscriptions = await Promise.all(plans.map(plan => tx.read(`subscriptions/${plan}`)));
  const purchases = (await tx.read(`users/${userId}`))?.membership?.purchases ?? [];
  // A membership that has run out is no longer listed, and must not begin again.
  const memberSince =
    findPaidPlan(order) && (purchases.find(({ orderId }) => orderId === id)?.paidAt ?? order.createdAt);
  await refuse();
  const refused = (await tx.read(`orders/${id}`))!;
  if (isBillable(refused) || !(memberSince || plans.length)) return;
  const ended: EndedPlans = {
    orders: await Promise.all(
      [order, ...days].map(async before => ({
        id: before.id,
        before: readState(before),
        after: readState((await tx.read(`orders/${before.id}`))!),
      })),
    ),
    subscriptions: subscriptions.flatMap((subscription, index) =>
      subscription ? [{ ...subscription, id: plans[index]! }] : [],
    ),
    ...(memberSince && { memberSince }),
  };
  await tx.update(`orders/${id}`, { 'ledger.refused.ended': ended });
}

/**
 * Lets the plans of an unpaid order go on as if its payment had never been doubted. Returns false, and changes nothing, if the
 * order or one of the deliveries has been paid, refunded or called off since, if another item of the order has sold out, or if the
 * wallet no longer covers its share.
 */
export async function restoreEndedPlans(
  order: WithId<Order>,
  { orders, subscriptions, memberSince }: EndedPlans,
  tx: Transaction,
): Promise<boolean> {
  const { id: orderDocId, userId } = order;
  const current = await Promise.all(orders.map(({ id }) => tx.read(`orders/${id}`)));
  const isUntouched = orders.every(({ after }, index) => {
    const stored = current[index];
    if (!stored) return false;
    const state = readState(stored);
    const isSupplied = ({ status }: Pick<Order, 'status'>) => payableStatuses.includes(status);
    return (
      isSupplied(state.progress) === isSupplied(after.progress) &&
      isDeepStrictEqual(readMoney(state), readMoney(after))
    );
  });
  if (!isUntouched || (await findLostReservation(order, tx.now, tx))) return false;

  // The deliveries have kept what the wallet had paid for them.
  const { paid, transferred } = orders[0]!.before.ledger;
  const moved = order.ledger?.transferred;
  const shareOf = (source: 'wallet' | 'cashback') =>
    roundMoney((paid?.[source] ?? 0) - (transferred?.[source] ?? 0) + (moved?.[source] ?? 0));
  const shares = { walletAmount: shareOf('wallet'), cashbackAmount: shareOf('cashback') };
  const debited = debitedShares(order);
  const user = await tx.read(`users/${userId}`);
  if (!user) return false;
  const { balance = 0, cashback = 0 } = user.wallet ?? {};
  if (shares.walletAmount > roundMoney(balance + debited.walletAmount)) return false;
  if (shares.cashbackAmount > roundMoney(cashback + debited.cashbackAmount)) return false;
  await debitShares(order, shares, tx);

  for (const subscription of subscriptions) await resumeSubscription(subscription, tx);
  if (memberSince) {
    const terms = order.products.find(({ orderType }) => orderType === 'membership')!.membershipSettings!;
    const purchases = [
      ...(user.membership?.purchases ?? []),
      { orderId: orderDocId, paidAt: memberSince, terms },
    ];
    await tx.update(`users/${userId}`, { 'membership.purchases': purchases });
  }
  // The order comes last, because it would pay for deliveries that are not paid yet.
  for (const [index, { id, before, after }] of [...orders.entries()].reverse())
    await tx.update(`orders/${id}`, {
      ...Object.fromEntries(orderFields.map(name => [name, before.order[name] ?? fieldOp.delete])),
      ...Object.fromEntries(
        ledgerFields.map(name => [`ledger.${name}`, before.ledger[name] ?? fieldOp.delete]),
      ),
      ...(current[index]!.status === after.progress.status && before.progress),
      ...(id === orderDocId && { 'ledger.refused': fieldOp.delete }),
    } as Update<'orders/{id}'>);
  await removePaymentPrompts(userId, order.orderId!, tx);
  return true;
}
