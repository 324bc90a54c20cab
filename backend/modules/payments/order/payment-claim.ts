import type { Update } from '#domain/cloud/document-types';
import { ApiError } from '#domain/cloud/api-error';
import { fieldOp, type WithId } from '#domain/cloud/values';
import type {
  ManualPaymentMode,
  Order,
  OrderPayment,
  PaymentClaim,
  RecordedPayment,
  RefusedPayment,
  ReplacedPayment,
} from '#domain/order/order';
import { suppliedGoods } from '#domain/order/goods-to-deliver';
import {
  hasSettledPayment,
  heldAmounts,
  heldByHand,
  isPayable,
  isPayableByClaim,
} from '#domain/order/order-balance';
import type { OrderPaymentChoices } from '#domain/payment/payment-attempt';
import {
  calculateTerms,
  paidByHand,
  paidOnline,
  totalDue,
  type PaymentTerms,
  type WalletShares,
} from '#domain/payment/payment-terms';
import { isPaidByProof } from '#domain/payment/surcharge';
import { affordableShares, withoutExcess } from '#domain/payment/wallet-shares';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { dropCancelledDays, reclaimFunds } from '../../subscriptions/purchase-funds.ts';
import { rejectPayment } from '../reject-payment.ts';
import { prepareAgreedPayment, prepareOrderPayment, type PreparedPayment } from './prepare-order-payment.ts';
import { debitShares, settleOrder, toReplacedPayment } from './settle-order.ts';

type Proof = Pick<OrderPayment, 'screenshot' | 'optionName' | 'textDetails'>;

/** The proof of a manual payment, which both a claim and the payment of its order can have. */
export const proofOf = ({ screenshot, optionName, textDetails }: Proof) => ({
  ...(screenshot !== undefined && { screenshot }),
  ...(optionName !== undefined && { optionName }),
  ...(textDetails !== undefined && { textDetails }),
});

/**
 * Stores what a customer claims to have paid, in place of an earlier claim. It pays an order that is still in the shop, if it can
 * be sold on the terms that the customer saw. Any other has no `prepared` payment, and keeps what is due until staff accept the
 * claim.
 */
export async function storeClaim(
  order: WithId<Order>,
  claim: PaymentClaim,
  prepared: PreparedPayment | undefined,
  tx: Transaction,
): Promise<void> {
  const { mode } = claim;
  if (prepared) await settleOrder(order, { ...prepared, mode, claim, record: proofOf(claim) }, tx);
  else await tx.update(`orders/${order.id}`, { claim, 'ledger.refused': fieldOp.delete });
}

/**
 * Returns undefined if a claim cannot pay the order now, or not on the terms that the customer saw. The shop cannot withdraw from
 * what it has agreed to before.
 */
export async function tryToPrepare(
  order: WithId<Order>,
  choices: OrderPaymentChoices,
  mode: ManualPaymentMode,
  tx: Transaction,
  isAgreed = false,
): Promise<PreparedPayment | undefined> {
  const isOffered = isAgreed || (await readSettings(tx, 'payment/info'))[mode]?.active;
  if (!isPayableByClaim(order) || !isOffered) return undefined;
  const prepare = isAgreed ? prepareAgreedPayment : prepareOrderPayment;
  try {
    return await prepare(order, choices, mode, tx);
  } catch (error) {
    if (error instanceof ApiError && error.code === 'invalid') return undefined;
    throw error;
  }
}

/** Records that the money of a claim has arrived. What the order does not need is owed to the customer. */
export async function acceptClaim(
  order: WithId<Order>,
  claim: PaymentClaim | RefusedPayment,
  tx: Transaction,
): Promise<void> {
  const { amount, mode } = claim;
  const replaced = 'replaced' in claim ? claim.replaced : undefined;
  const record = proofOf(claim);
  const path = `orders/${order.id}` as const;
  const wasPaid = hasSettledPayment(order);
  const recorded: RecordedPayment = {
    amount,
    ...(isPaidByProof(mode) && { mode }),
    ...(!wasPaid && { replaced: replaced ?? toReplacedPayment(order) }),
  };
  const accepted = {
    claim: fieldOp.delete,
    'ledger.recorded': recorded,
    'ledger.refused': fieldOp.delete,
    'ledger.beforePaidBack': fieldOp.delete,
  } satisfies Update<'orders/{id}'>;
  if (isPayable(order) && isPaidByProof(mode)) {
    const terms = await calculateManualTerms(order, claim, tx);
    // The order can cost more since the customer has paid.
    if (totalDue(order, terms) <= amount) {
      await tx.update(path, accepted);
      return settleOrder(order, { terms, mode, sent: amount, record, awaitsReview: true }, tx);
    }
  }
  const { paid = {}, paidTwice = 0, returnedUnpaid } = order.ledger!;
  const missing = returnedUnpaid ? 0 : roundMoney(order.totalAmountToPaid - sum(Object.values(paid)));
  const ofPrice = wasPaid ? 0 : Math.min(amount, Math.max(0, missing));
  await tx.update(path, {
    ...accepted,
    'ledger.paid.other': roundMoney((paid.other ?? 0) + ofPrice),
    'ledger.paidTwice': roundMoney(paidTwice + amount - ofPrice),
    payment: { ...order.payment, ...(!wasPaid && !isPayable(order) && { mode }), ...record },
  });
}

/** Takes as much of the chosen shares as the balances still cover and the payment leaves open. */
async function calculateManualTerms(
  order: WithId<Order>,
  { amount, ...chosen }: WalletShares & { amount: number },
  tx: Transaction,
): Promise<PaymentTerms> {
  const user = await tx.read(`users/${order.userId}`);
  const limits = await readSettings(tx, 'settings/wallet');
  const affordable = affordableShares(order, chosen, user?.wallet ?? {}, limits);
  const shares = withoutExcess(order, affordable, amount);
  return calculateTerms(order, { ...shares, isPartial: false }, await readSettings(tx, 'payment/info'));
}

/** Removes a claim whose money has not arrived, with all that the order owes to it. */
export async function refuseClaim(
  order: WithId<Order>,
  { replaced, ...claim }: PaymentClaim,
  tx: Transaction,
): Promise<void> {
  const changes = replaced ? await restorePayment(order, replaced, tx) : {};
  await tx.update(`orders/${order.id}`, {
    ...changes,
    claim: fieldOp.delete,
    'ledger.refused': { ...claim, ...(isConfirmed(order) && { wasConfirmed: true }) },
  });
}

/**
 * Restores the payment that staff have found not to have arrived. A claim is stored as if the customer had just sent it, and
 * accepted if it had been.
 */
export async function undoRefusal(
  order: WithId<Order>,
  refused: RefusedPayment,
  tx: Transaction,
): Promise<void> {
  const { mode, amount, walletAmount, cashbackAmount, wasRecorded, wasConfirmed } = refused;
  if (!isPaidByProof(mode)) return acceptClaim(order, refused, tx);
  const shares = { walletAmount, cashbackAmount };
  // What the order cost when the customer paid. It can have changed since.
  const totalAmountToPaid = roundMoney(
    amount + walletAmount + cashbackAmount + paidOnline(order) + paidByHand(order),
  );
  const claim: PaymentClaim = { mode, amount, ...shares, ...proofOf(refused) };
  const choices = { id: order.id, totalAmountToPaid, ...shares };
  await storeClaim(order, claim, await tryToPrepare(order, choices, mode, tx, wasConfirmed), tx);
  if (!wasRecorded) return;
  const claimed = (await tx.read(`orders/${order.id}`))!;
  await acceptClaim({ ...claimed, id: order.id }, claimed.claim!, tx);
}

/** Describes a payment that has counted as received, in case staff find that it has arrived after all. */
export const toRefusedPayment = (order: Order, { amount, mode }: RecordedPayment): RefusedPayment => {
  const { payment, walletAmount = 0, cashbackAmount = 0 } = order;
  return {
    mode: mode ?? payment.mode,
    amount,
    walletAmount,
    cashbackAmount,
    ...proofOf(payment),
    wasRecorded: true,
    ...(isConfirmed(order) && { wasConfirmed: true }),
  };
};

const isConfirmed = ({ status }: Order): boolean => status !== 'Pending';

/**
 * Takes back a payment that staff or an agent have recorded although the money has not arrived. Only the server knows the
 * deliveries of a subscription: if one of them has refunded a part of the payment, this throws the reason for staff.
 */
export async function takeBackPayment(
  stored: WithId<Order>,
  recorded: RecordedPayment,
  tx: Transaction,
): Promise<void> {
  const { amount, replaced } = recorded;
  const delivered = roundMoney(amount - heldByHand(stored));
  if (delivered > 0 && !(await reclaimFunds(stored, delivered, tx))) rejectPayment('already-refunded');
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
    'ledger.refused': toRefusedPayment(stored, recorded),
    'ledger.beforePaidBack': fieldOp.delete,
  });
  if (delivered > 0) await dropCancelledDays(order, tx);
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
  // The shop cannot withdraw from a subscription that it has begun to deliver.
  const status = order.ledger!.transferred ? 'Confirmed' : replaced.status;
  return {
    ...terms,
    walletAmount,
    cashbackAmount,
    ...(partialPayment && { partialPayment }),
    ...(unavailableRefund && { unavailableRefund: 0 }),
    // The time to pay has passed.
    payment: payment.status === 'pending' ? { ...payment, status: 'failed' } : payment,
    'ledger.paid.wallet': shares.walletAmount,
    'ledger.paid.cashback': shares.cashbackAmount,
    ...(isReopened && { status }),
    ...(isReopened && status === 'Pending' && { 'timeline.Confirmed': fieldOp.delete }),
    ...(isCompletedByPayment && { 'timeline.Delivered': fieldOp.delete }),
  };
}
