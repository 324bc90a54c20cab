import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Order, OrderPayment } from '#domain/order/order';
import { acceptsPaymentProof, deductedUnavailablePrice, isPayable } from '#domain/order/order-balance';
import { payableStatuses } from '#domain/order/order-status';
import type { OrderPaymentChoices, PaymentResult } from '#domain/payment/payment-attempt';
import {
  calculateTerms,
  paidOnline,
  remainingAmount,
  totalBeforeSurcharge,
} from '#domain/payment/payment-terms';
import { isGateway } from '#domain/payment/surcharge';
import { affordableShares } from '#domain/payment/wallet-shares';
import { roundMoney } from '#domain/pricing/round-money';
import { MAX_PAYMENT_PROOF_CHARACTERS } from '#domain/settings/payment-settings';
import { readSettings, type Settings } from '#domain/settings/read-settings';
import { isShopper } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import { callable } from '../../callable.ts';
import { sendShopMessage } from '../../chat/send-shop-message.ts';
import { orderDocIdSchema, readOwnOrder } from '../../orders/read-own-order.ts';
import { paymentProofPath } from '../payments.uploads.ts';
import { rejectPayment } from '../reject-payment.ts';
import { orderChoicesSchema } from './order-choices.schema.ts';
import { prepareOrderPayment, type PreparedPayment } from './prepare-order-payment.ts';
import { settleOrder } from './settle-order.ts';

type ManualMode = 'upiManual' | 'custom';
type Proof = Pick<OrderPayment, 'screenshot' | 'optionName' | 'textDetails'>;

/**
 * Records a payment made outside the app. The proof is accepted on trust; staff see it with the order. The customer has sent
 * the money already, so the proof is also stored if the order can no longer be paid as it is. Staff then decide what
 * happens, and the status is "pending".
 */
export const completeManualPayment = callable({
  name: 'payments-completeManualPayment',
  allow: isShopper,
  input: z.object({
    order: orderChoicesSchema,
    mode: z.enum(['upiManual', 'custom']),
    /** The URL of the uploaded image. */
    screenshot: z.string().max(2000).default(''),
    textDetails: z.string().max(MAX_PAYMENT_PROOF_CHARACTERS).default(''),
  }),
  run: ({ order: choices, mode, screenshot, textDetails }, { caller, backend: { store } }) =>
    store.transaction(async (tx): Promise<PaymentResult> => {
      const order = await readOwnOrder(choices.id, caller.uid, tx);
      if (order.payment.mode === mode) return { status: isAccepted(order) ? 'success' : 'pending' };
      if (!acceptsPaymentProof(order)) rejectPayment('not-payable');
      const info = await readSettings(tx, 'payment/info');
      const custom = mode === 'custom' ? info.custom : undefined;
      // The shop can have withdrawn the option since the customer has paid.
      const { active, upiId, qrCode } = info.upiManual;
      if (!(mode === 'custom' ? custom : active || upiId || qrCode)) rejectPayment('mode-not-offered');

      // Staff will open the image, so it must be the file that was uploaded for this order.
      const uploaded = await tx.read(paymentProofPath(order.id));
      const isImageValid = screenshot ? screenshot === uploaded?.url : custom && !custom.imageMandatory;
      if (!isImageValid || (custom?.textMandatory && !textDetails)) rejectPayment('proof-missing');

      const proof = { screenshot, ...(custom && { optionName: custom.name, textDetails }) };
      if (!isPayable(order)) {
        await attachProof(order, choices, mode, proof, tx);
        return { status: 'pending' };
      }
      const prepared = info[mode]?.active ? await tryToPrepare(order, choices, mode, tx) : undefined;
      const settlement = prepared ?? (await prepareForReview(order, choices, info, tx));
      const sent = amountSent(order, choices);
      await settleOrder(order, { ...settlement, mode, sent, record: proof, awaitsReview: !prepared }, tx);
      return { status: prepared || order.status !== 'Pending' ? 'success' : 'pending' };
    }),
});

const isAccepted = ({ status, payment }: Order) => payment.completed && status !== 'Pending';

/** Returns undefined if the order cannot be paid on the terms that the customer saw. */
async function tryToPrepare(
  order: WithId<Order>,
  choices: OrderPaymentChoices,
  mode: ManualMode,
  tx: Transaction,
): Promise<PreparedPayment | undefined> {
  try {
    return await prepareOrderPayment(order, choices, mode, tx);
  } catch (error) {
    if (error instanceof ApiError && error.code === 'invalid') return undefined;
    throw error;
  }
}

/** Takes the order as it is now, and as much of the chosen shares as the balances still cover. */
async function prepareForReview(
  order: WithId<Order>,
  { walletAmount = 0, cashbackAmount = 0 }: OrderPaymentChoices,
  info: Settings<'payment/info'>,
  tx: Transaction,
): Promise<PreparedPayment> {
  const user = await tx.read(`users/${order.userId}`);
  const limits = await readSettings(tx, 'settings/wallet');
  const shares = affordableShares(order, { walletAmount, cashbackAmount }, user?.wallet ?? {}, limits);
  return { terms: calculateTerms(order, { ...shares, isPartial: false }, info) };
}

/**
 * Adds the proof to an order that was closed or paid meanwhile. What was sent is owed to the customer. Staff learn of it from
 * the chat, because they no longer look at a closed order.
 */
async function attachProof(
  order: WithId<Order>,
  choices: OrderPaymentChoices,
  mode: ManualMode,
  proof: Proof,
  tx: Transaction,
): Promise<void> {
  const { payment, ledger, orderId, status } = order;
  await sendShopMessage(
    order.userId,
    {
      ...{ type: 'order', status: 'PaymentProof', author: 'user', orderId: orderId! },
      id: `proof-${order.id}`,
    },
    tx,
  );
  // A payable order gets here only if nothing is due, such as one that is set to cash and covered by the wallet.
  if (payment.completed || payableStatuses.includes(status)) {
    const paidTwice = amountSentAgain(order, choices);
    return tx.update(`orders/${order.id}`, {
      payment: { ...payment, ...proof },
      ...(paidTwice && { 'ledger.paidTwice': paidTwice }),
    });
  }
  await tx.update(`orders/${order.id}`, {
    payment: { ...payment, mode, ...proof },
    // A second proof replaces the first.
    'ledger.paid.other': Math.max(ledger?.paid?.other ?? 0, amountSent(order, choices)),
  });
}

/** What the customer has sent for an order that still had to be paid. */
const amountSent = (order: Order, choices: OrderPaymentChoices): number => {
  const { walletAmount = 0, cashbackAmount = 0 } = choices;
  return roundMoney(
    remainingAmount(order, { walletAmount, cashbackAmount }) + sentForMissing(order, choices),
  );
};

/**
 * What the customer has sent for items that were marked unavailable only after the payment page was opened. Staff can check
 * it with the proof; a wrong claim is limited to the price of these items.
 */
function sentForMissing(order: Order, { totalAmountToPaid }: OrderPaymentChoices): number {
  const excess = roundMoney(totalAmountToPaid - totalBeforeSurcharge(order));
  return Math.min(Math.max(0, excess), deductedUnavailablePrice(order));
}

/**
 * What the customer has sent for an order that was paid through a gateway or from the wallet meanwhile. A payment that staff
 * or an agent have reported may be the one that the proof shows.
 */
function amountSentAgain(order: Order, choices: OrderPaymentChoices): number {
  const { walletAmount = 0, cashbackAmount = 0 } = choices;
  const { payment, ledger, totalAmountToPaid, extraChargeOnPayment } = order;
  const isPaidOnline = payment.mode !== null && isGateway(payment.mode);
  const lastPayment = isPaidOnline ? Number(payment.details?.['amount'] ?? 0) : 0;
  const paidBefore = paidOnline(order) - lastPayment + (ledger?.paid?.other ?? 0);
  const price = totalAmountToPaid - (extraChargeOnPayment?.charge ?? 0) + sentForMissing(order, choices);
  return Math.max(0, roundMoney(price - paidBefore - walletAmount - cashbackAmount));
}

/** Reports whether the wallet shares of a manual payment are debited. They are debited together with the payment. */
export const updateUserWalletAmount = callable({
  name: 'payments-updateUserWalletAmount',
  allow: isShopper,
  input: z.object({ orderId: orderDocIdSchema }),
  run: async ({ orderId: orderDocId }, { caller, backend: { store } }) => {
    const { payment } = await readOwnOrder(orderDocId, caller.uid, store);
    return { status: payment.completed ? 'success' : 'failed' };
  },
});
