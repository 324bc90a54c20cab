import { z } from 'zod';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import { isShopper } from '#backend/engine/access/caller';
import { callable } from '../../callable.ts';
import { orderDocIdSchema, readOwnOrder } from '../../orders/read-own-order.ts';
import { paymentProofPath } from '../payments.uploads.ts';
import { rejectPayment } from '../reject-payment.ts';
import { orderChoicesSchema } from './order-choices.schema.ts';
import { prepareOrderPayment } from './prepare-order-payment.ts';
import { settleOrder } from './settle-order.ts';

/** Records a payment made outside the app. The proof is accepted on trust; staff see it with the order. */
export const completeManualPayment = callable({
  name: 'payments-completeManualPayment',
  allow: isShopper,
  input: z.object({
    order: orderChoicesSchema,
    mode: z.enum(['upiManual', 'custom']),
    /** The URL of the uploaded image. */
    screenshot: z.string().max(2000).default(''),
    textDetails: z.string().max(2000).default(''),
  }),
  run: ({ order: choices, mode, screenshot, textDetails }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await readOwnOrder(choices.id, caller.uid, tx);
      if (order.payment.mode === mode) return { status: 'success' };
      const info: PaymentInfo = (await tx.read('payment/info')) ?? {};
      if (!info[mode]?.active) rejectPayment('mode-not-offered');

      const custom = mode === 'custom' ? info.custom : undefined;
      // Staff will open the image, so it must be the file that was uploaded for this order.
      const uploaded = await tx.read(paymentProofPath(order.id));
      const isImageValid = screenshot ? screenshot === uploaded?.url : custom && !custom.imageMandatory;
      if (!isImageValid || (custom?.textMandatory && !textDetails)) rejectPayment('proof-missing');

      const record = { screenshot, ...(custom && { optionName: custom.name, textDetails }) };
      await settleOrder(
        order,
        { ...(await prepareOrderPayment(order, choices, mode, tx)), mode, record },
        tx,
      );
      return { status: 'success' };
    }),
});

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
