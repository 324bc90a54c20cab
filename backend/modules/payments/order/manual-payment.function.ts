import { z } from 'zod';
import type { Order, PaymentClaim } from '#domain/order/order';
import { acceptsPaymentProof, deductedUnavailablePrice } from '#domain/order/order-balance';
import type { OrderPaymentChoices, PaymentResult } from '#domain/payment/payment-attempt';
import { paidOnline, remainingAmount, totalBeforeSurcharge } from '#domain/payment/payment-terms';
import { isGateway } from '#domain/payment/surcharge';
import { roundMoney } from '#domain/pricing/round-money';
import { MAX_PAYMENT_PROOF_CHARACTERS } from '#domain/settings/payment-settings';
import { readSettings } from '#domain/settings/read-settings';
import { isShopper } from '#backend/engine/access/caller';
import { idSchema } from '../../arguments.ts';
import { callable } from '../../callable.ts';
import { sendShopMessage } from '../../chat/send-shop-message.ts';
import { readOwnOrder } from '../../orders/read-own-order.ts';
import { paymentProofPath } from '../payments.uploads.ts';
import { rejectPayment } from '../reject-payment.ts';
import { orderChoicesSchema } from './order-choices.schema.ts';
import { tryToPrepare } from './payment-claim.ts';
import { settleOrder } from './settle-order.ts';

/**
 * Records what a customer says they have paid outside the app. It confirms an order that still waits in the shop. Any other stays
 * as it is: the goods may be on their way, the terms may have changed, or the order may have been closed or paid meanwhile. The
 * status is "pending" then.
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
      const { walletAmount = 0, cashbackAmount = 0 } = choices;
      const amount = order.payment.completed ? amountSentAgain(order, choices) : amountSent(order, choices);
      // The wallet can cover everything.
      const claim: PaymentClaim | undefined =
        amount > 0 ? { mode, amount, walletAmount, cashbackAmount, ...proof } : undefined;
      const prepared = await tryToPrepare(order, choices, mode, tx);
      if (prepared)
        await settleOrder(order, { ...prepared, mode, record: proof, ...(claim && { claim }) }, tx);
      else if (claim) await tx.update(`orders/${order.id}`, { claim });
      if (claim && !order.claim)
        await sendShopMessage(
          order.userId,
          { type: 'order', status: 'PaymentProof', author: 'user', orderId: order.orderId! },
          tx,
        );
      return { status: prepared ? 'success' : 'pending' };
    }),
});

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
 * What the customer has sent for an order that was paid meanwhile. Staff say whether it is the payment that they or an agent have
 * recorded.
 */
function amountSentAgain(order: Order, choices: OrderPaymentChoices): number {
  const { walletAmount = 0, cashbackAmount = 0 } = choices;
  const { payment, totalAmountToPaid, extraChargeOnPayment } = order;
  const isPaidOnline = payment.mode !== null && isGateway(payment.mode);
  const lastPayment = isPaidOnline ? Number(payment.details?.['amount'] ?? 0) : 0;
  const paidBefore = paidOnline(order) - lastPayment;
  const price = totalAmountToPaid - (extraChargeOnPayment?.charge ?? 0) + sentForMissing(order, choices);
  return Math.max(0, roundMoney(price - paidBefore - walletAmount - cashbackAmount));
}

/** Returns whether an order is paid or its payment reported. */
export const updateUserWalletAmount = callable({
  name: 'payments-updateUserWalletAmount',
  allow: isShopper,
  input: z.object({ orderId: idSchema }),
  run: async ({ orderId: orderDocId }, { caller, backend: { store } }) => {
    const { payment, claim } = await readOwnOrder(orderDocId, caller.uid, store);
    return { status: payment.completed || claim ? 'success' : 'failed' };
  },
});
