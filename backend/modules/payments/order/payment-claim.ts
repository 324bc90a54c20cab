import type { Update } from '#domain/cloud/document-types';
import { fieldOp, type WithId } from '#domain/cloud/values';
import type {
  Order,
  OrderPayment,
  PaymentClaim,
  RecordedPayment,
  ReplacedPayment,
} from '#domain/order/order';
import { suppliedGoods } from '#domain/order/goods-to-deliver';
import { hasSettledPayment, heldAmounts, heldByHand, isPayable } from '#domain/order/order-balance';
import { calculateTerms, totalDue, type PaymentTerms } from '#domain/payment/payment-terms';
import { affordableShares } from '#domain/payment/wallet-shares';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { dropCancelledDays, reclaimFunds } from '../../subscriptions/purchase-funds.ts';
import { debitShares, settleOrder, toReplacedPayment } from './settle-order.ts';

/** The proof of a manual payment, which both a claim and the payment of its order can have. */
export const proofOf = ({ screenshot, optionName, textDetails }: PaymentClaim | OrderPayment) => ({
  ...(screenshot !== undefined && { screenshot }),
  ...(optionName !== undefined && { optionName }),
  ...(textDetails !== undefined && { textDetails }),
});

/** Records that the money of a claim has arrived. What the order does not need is owed to the customer. */
export async function acceptClaim(order: WithId<Order>, claim: PaymentClaim, tx: Transaction): Promise<void> {
  const { amount, mode, replaced } = claim;
  const record = proofOf(claim);
  const path = `orders/${order.id}` as const;
  const wasPaid = hasSettledPayment(order);
  const recorded: RecordedPayment = {
    amount,
    ...(!wasPaid && { replaced: replaced ?? toReplacedPayment(order) }),
  };
  const accepted = {
    claim: fieldOp.delete,
    'ledger.recorded': recorded,
    'ledger.beforePaidBack': fieldOp.delete,
  } satisfies Update<'orders/{id}'>;
  if (isPayable(order)) {
    const terms = await calculateManualTerms(order, claim, tx);
    // The order can cost more since the customer has paid.
    if (totalDue(order, terms) <= amount) {
      await tx.update(path, accepted);
      return settleOrder(order, { terms, mode, sent: amount, record, awaitsReview: true }, tx);
    }
  }
  const { paid = {}, paidTwice = 0 } = order.ledger!;
  const missing = roundMoney(order.totalAmountToPaid - sum(Object.values(paid)));
  const ofPrice = wasPaid ? 0 : Math.min(amount, Math.max(0, missing));
  await tx.update(path, {
    ...accepted,
    'ledger.paid.other': roundMoney((paid.other ?? 0) + ofPrice),
    'ledger.paidTwice': roundMoney(paidTwice + amount - ofPrice),
    payment: { ...order.payment, ...(!wasPaid && !isPayable(order) && { mode }), ...record },
  });
}

/** Takes as much of the chosen shares as the balances still cover. */
async function calculateManualTerms(
  order: WithId<Order>,
  chosen: PaymentClaim,
  tx: Transaction,
): Promise<PaymentTerms> {
  const user = await tx.read(`users/${order.userId}`);
  const limits = await readSettings(tx, 'settings/wallet');
  const shares = affordableShares(order, chosen, user?.wallet ?? {}, limits);
  return calculateTerms(order, { ...shares, isPartial: false }, await readSettings(tx, 'payment/info'));
}

/** Removes a claim whose money has not arrived, with all that the order owes to it. */
export async function refuseClaim(
  order: WithId<Order>,
  { replaced }: PaymentClaim,
  tx: Transaction,
): Promise<void> {
  const changes = replaced ? await restorePayment(order, replaced, tx) : {};
  await tx.update(`orders/${order.id}`, { ...changes, claim: fieldOp.delete });
}

/**
 * Takes back a payment that staff or an agent have recorded although the money has not arrived. Returns false if a subscription's
 * delivery has passed it on to the customer.
 */
export async function takeBackPayment(
  stored: WithId<Order>,
  { amount, replaced }: RecordedPayment,
  tx: Transaction,
): Promise<boolean> {
  const delivered = roundMoney(amount - heldByHand(stored));
  if (delivered > 0 && !(await reclaimFunds(stored, delivered, tx))) return false;
  const order = { ...(await tx.read(`orders/${stored.id}`))!, id: stored.id };
  const { paid, paidTwice = 0 } = order.ledger!;
  const twice = Math.min(paidTwice, amount);
  const other = roundMoney((paid?.other ?? 0) - amount + twice);
  const changes = replaced ? await restorePayment(order, replaced, tx) : {};
  await tx.update(`orders/${order.id}`, {
    ...changes,
    'ledger.paid.other': other,
    'ledger.paidTwice': roundMoney(paidTwice - twice),
    'ledger.recorded': fieldOp.delete,
    'ledger.beforePaidBack': fieldOp.delete,
  });
  if (delivered > 0) await dropCancelledDays(order, tx);
  return true;
}

/**
 * Returns the fields that make an order unpaid again, and gives the wallet's share back. What has moved on meanwhile stays:
 * refunds, missing items, and the status unless only the payment had confirmed or completed the order.
 */
async function restorePayment(
  order: WithId<Order>,
  replaced: ReplacedPayment,
  tx: Transaction,
): Promise<Update<'orders/{id}'>> {
  const { paid = {} } = order.ledger!;
  const held = heldAmounts(order);
  const keptShare = (source: 'wallet' | 'cashback') =>
    Math.max(replaced.paid[source] ?? 0, roundMoney((paid[source] ?? 0) - held[source]));
  const shares = { walletAmount: keptShare('wallet'), cashbackAmount: keptShare('cashback') };
  await debitShares(order, shares, tx);

  // A paid order keeps the price of missing items in its total until they are refunded.
  const { totalAmountToPaid, unavailableRefund = 0 } = order;
  const unpaid = {
    ...order,
    totalAmountToPaid: Math.max(0, roundMoney(totalAmountToPaid - unavailableRefund)),
  };
  const { name = '', charge = 0 } = replaced.extraChargeOnPayment ?? {};
  const surcharge = { type: 'flat', chargeName: name, charge, maxCharge: 0 } as const;
  const info = await readSettings(tx, 'payment/info');
  const terms = calculateTerms(unpaid, { ...shares, isPartial: false, surcharge }, info);
  const { walletAmount = 0, cashbackAmount = 0, partialPayment, payment } = replaced;
  // Nobody delivers an order without goods, so its payment completes it.
  const isCompletedByPayment =
    order.status === 'Delivered' && !order.timeline?.Dispatched && !suppliedGoods(order).length;
  const isReopened = isCompletedByPayment || order.status === 'Confirmed';
  return {
    ...terms,
    ...{ walletAmount, cashbackAmount },
    ...(partialPayment && { partialPayment }),
    ...(unavailableRefund && { unavailableRefund: 0 }),
    // The time to pay has passed.
    payment: payment.status === 'pending' ? { ...payment, status: 'failed' } : payment,
    'ledger.paid.wallet': shares.walletAmount,
    'ledger.paid.cashback': shares.cashbackAmount,
    ...(isReopened && { status: replaced.status }),
    ...(isReopened && replaced.status === 'Pending' && { 'timeline.Confirmed': fieldOp.delete }),
    ...(isCompletedByPayment && { 'timeline.Delivered': fieldOp.delete }),
  };
}
