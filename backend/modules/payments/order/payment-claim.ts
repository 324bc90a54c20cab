import type { Update } from '#domain/cloud/document-types';
import { ApiError } from '#domain/cloud/api-error';
import { fieldOp, type WithId } from '#domain/cloud/values';
import type {
  EndedPlans,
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
  isBillable,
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
import { affordableShares } from '#domain/payment/wallet-shares';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { dropCancelledDays, reclaimFunds } from '../../subscriptions/purchase-funds.ts';
import { rejectPayment } from '../reject-payment.ts';
import { keepEndedPlans, restoreEndedPlans } from './ended-plans.ts';
import { prepareOrderPayment, type PreparedPayment } from './prepare-order-payment.ts';
import { debitShares, settleOrder, toReplacedPayment } from './settle-order.ts';

type Proof = Pick<OrderPayment, 'screenshot' | 'optionName' | 'textDetails'>;

/** The proof of a manual payment, which both a claim and the payment of its order can have. */
export const proofOf = ({ screenshot, optionName, textDetails }: Proof) => ({
  ...(screenshot !== undefined && { screenshot }),
  ...(optionName !== undefined && { optionName }),
  ...(textDetails !== undefined && { textDetails }),
});

/** The plans that have ended with a payment that staff have refused, unless the order has been paid or set to cash since. */
const findEndedPlans = (order: Order): EndedPlans | undefined =>
  isPayable(order) && !isBillable(order) ? order.ledger?.refused?.ended : undefined;

/**
 * Whether a subscription that has delivered some of its days has ended this way. The customer often sends the same proof again,
 * which must not buy a second subscription: the first one goes on once staff accept it.
 */
const awaitsSubscription = (order: Order): boolean => (findEndedPlans(order)?.orders.length ?? 0) > 1;

/**
 * Stores what a customer claims to have paid, in place of an earlier claim. It pays an order that is still in the shop, if it can
 * be sold on the terms that the customer saw. Any other keeps what is due until staff accept the claim. Returns whether the order
 * counts as paid.
 */
export async function storeClaim(
  order: WithId<Order>,
  claim: PaymentClaim,
  choices: OrderPaymentChoices,
  tx: Transaction,
): Promise<boolean> {
  const { mode } = claim;
  if (awaitsSubscription(order)) {
    await tx.update(`orders/${order.id}`, { claim });
    return false;
  }
  const prepared = await tryToPrepare(order, choices, mode, tx);
  if (prepared) await settleOrder(order, { ...prepared, mode, claim, record: proofOf(claim) }, tx);
  else await tx.update(`orders/${order.id}`, { claim, 'ledger.refused': fieldOp.delete });
  return prepared !== undefined;
}

/** Returns undefined if a claim cannot pay the order now, or not on the terms that the customer saw. */
export async function tryToPrepare(
  order: WithId<Order>,
  choices: OrderPaymentChoices,
  mode: ManualPaymentMode,
  tx: Transaction,
): Promise<PreparedPayment | undefined> {
  if (!isPayableByClaim(order) || !(await readSettings(tx, 'payment/info'))[mode]?.active) return undefined;
  try {
    return await prepareOrderPayment(order, choices, mode, tx);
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
  if (order.claim && (await continueSubscription(order, order.claim, tx))) return;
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

/**
 * Lets a subscription that had ended without its payment go on with what the customer has sent again. This can be more than before:
 * the delivered days keep what the wallet had paid for them, so the customer could not choose that share again. The shop owes the
 * difference. Returns false if the claim is for something else.
 */
async function continueSubscription(
  order: WithId<Order>,
  claim: PaymentClaim,
  tx: Transaction,
): Promise<boolean> {
  if (!awaitsSubscription(order)) return false;
  const { amount, mode } = claim;
  const excess = roundMoney(amount - order.ledger!.refused!.amount);
  if (excess < 0) return false;
  const path = `orders/${order.id}` as const;
  await tx.update(path, { claim: fieldOp.delete });
  if (!(await restoreEndedPlans(order, findEndedPlans(order)!, tx))) return false;
  const { recorded, paidTwice = 0 } = (await tx.read(path))!.ledger!;
  await tx.update(path, {
    payment: { completed: true, mode, details: null, status: 'completed', ...proofOf(claim) },
    'ledger.recorded': { ...recorded, amount, mode },
    ...(excess && { 'ledger.paidTwice': roundMoney(paidTwice + excess) }),
  });
  return true;
}

/** Takes as much of the chosen shares as the balances still cover. */
async function calculateManualTerms(
  order: WithId<Order>,
  chosen: WalletShares,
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
  { replaced, ...claim }: PaymentClaim,
  tx: Transaction,
): Promise<void> {
  await keepEndedPlans(order, tx, async () => {
    const changes = replaced ? await restorePayment(order, replaced, tx) : {};
    await tx.update(`orders/${order.id}`, {
      ...changes,
      claim: fieldOp.delete,
      ...(!awaitsSubscription(order) && { 'ledger.refused': claim }),
    });
  });
}

/**
 * Restores the payment that staff have found not to have arrived. A claim is stored as if the customer had just sent it, and
 * accepted if it had been. Plans go on as before, with the deliveries that they have had. Throws the reason for staff if these have
 * been paid, refunded or called off since: they can take that back first, or record the money as a new payment, which starts the
 * plans from the beginning.
 */
export async function undoRefusal(
  order: WithId<Order>,
  refused: RefusedPayment,
  tx: Transaction,
): Promise<void> {
  const { mode, amount, walletAmount, cashbackAmount, wasRecorded } = refused;
  const ended = findEndedPlans(order);
  if (ended) {
    if (await restoreEndedPlans(order, ended, tx)) return;
    if (ended.orders.length > 1 || !isPaidByProof(mode)) rejectPayment('plans-changed');
  }
  if (!isPaidByProof(mode)) return acceptClaim(order, refused, tx);
  const shares = { walletAmount, cashbackAmount };
  // What the order cost when the customer paid. It can have changed since.
  const totalAmountToPaid = roundMoney(
    amount + walletAmount + cashbackAmount + paidOnline(order) + paidByHand(order),
  );
  const claim: PaymentClaim = { mode, amount, ...shares, ...proofOf(refused) };
  await storeClaim(order, claim, { id: order.id, totalAmountToPaid, ...shares }, tx);
  if (!wasRecorded) return;
  const claimed = (await tx.read(`orders/${order.id}`))!;
  await acceptClaim({ ...claimed, id: order.id }, claimed.claim!, tx);
}

/** Describes a payment that has counted as received, in case staff find that it has arrived after all. */
export const toRefusedPayment = (
  { payment, walletAmount = 0, cashbackAmount = 0 }: Order,
  { amount, mode }: RecordedPayment,
): RefusedPayment => ({
  ...{ mode: mode ?? payment.mode, amount, walletAmount, cashbackAmount },
  ...proofOf(payment),
  wasRecorded: true,
});

/**
 * Takes back a payment that staff or an agent have recorded although the money has not arrived. Only the server knows the
 * deliveries of a subscription: if one of them has refunded a part of the payment, this throws the reason for staff.
 */
export const takeBackPayment = (
  order: WithId<Order>,
  recorded: RecordedPayment,
  tx: Transaction,
): Promise<void> => keepEndedPlans(order, tx, () => dropRecordedPayment(order, recorded, tx));

async function dropRecordedPayment(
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
