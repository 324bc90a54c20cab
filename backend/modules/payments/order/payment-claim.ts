import { ApiError } from '#domain/cloud/api-error';
import { fieldOp, type WithId } from '#domain/cloud/values';
import type { ManualPaymentMode, Order, PaymentClaim } from '#domain/order/order';
import { isConfirmedByClaim, isPayable } from '#domain/order/order-balance';
import type { OrderPaymentChoices } from '#domain/payment/payment-attempt';
import { calculateTerms, totalDue, type PaymentTerms } from '#domain/payment/payment-terms';
import { affordableShares, withoutExcess } from '#domain/payment/wallet-shares';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { prepareOrderPayment, type PreparedPayment } from './prepare-order-payment.ts';
import { receivePayment } from './record-payment.ts';
import { settleOrder } from './settle-order.ts';

/** What a claim leaves in the payment of its order. */
const proofOf = ({ screenshot, optionName, textDetails }: PaymentClaim) => ({
  ...(screenshot !== undefined && { screenshot }),
  ...(optionName !== undefined && { optionName }),
  ...(textDetails !== undefined && { textDetails }),
});

/** Returns undefined if a claim cannot confirm the order now, or not on the terms that the customer saw. */
export async function tryToPrepare(
  order: WithId<Order>,
  choices: OrderPaymentChoices,
  mode: ManualPaymentMode,
  tx: Transaction,
): Promise<PreparedPayment | undefined> {
  const info = await readSettings(tx, 'payment/info');
  if (!isConfirmedByClaim(order) || !info[mode]?.active) return undefined;
  try {
    return await prepareOrderPayment(order, choices, mode, tx);
  } catch (error) {
    if (error instanceof ApiError && error.code === 'invalid') return undefined;
    throw error;
  }
}

/**
 * Records that the money of a claim has arrived, except for what was `counted` before. What the order does not need is owed to the
 * customer.
 */
export async function acceptClaim(order: WithId<Order>, counted: number, tx: Transaction): Promise<void> {
  const claim = order.claim!;
  const { mode } = claim;
  const record = proofOf(claim);
  let amount = Math.max(0, roundMoney(claim.amount - counted));
  await tx.update(`orders/${order.id}`, {
    claim: fieldOp.delete,
    payment: { ...order.payment, ...record },
  });
  if (isPayable(order)) {
    const terms = await calculateManualTerms(order, { ...claim, amount }, tx);
    const due = totalDue(order, terms);
    // The order can cost more since the customer has paid.
    if (due <= amount) {
      await settleOrder(order, { terms, mode, record, awaitsReview: true }, tx);
      amount = roundMoney(amount - due);
    }
  }
  await receivePayment(order.id, amount, tx);
}

/** Removes a claim whose money has not arrived. Its proof stays with the order. */
export const refuseClaim = ({ id, claim, payment }: WithId<Order>, tx: Transaction): Promise<void> =>
  tx.update(`orders/${id}`, { claim: fieldOp.delete, payment: { ...payment, ...proofOf(claim!) } });

/** Takes as much of the chosen shares as the balances still cover and the payment leaves open. */
async function calculateManualTerms(
  order: WithId<Order>,
  { amount, ...chosen }: PaymentClaim,
  tx: Transaction,
): Promise<PaymentTerms> {
  const user = await tx.read(`users/${order.userId}`);
  const limits = await readSettings(tx, 'settings/wallet');
  const affordable = affordableShares(order, chosen, user?.wallet ?? {}, limits);
  const shares = withoutExcess(order, affordable, amount);
  return calculateTerms(order, { ...shares, isPartial: false }, await readSettings(tx, 'payment/info'));
}
