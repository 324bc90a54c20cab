import { z } from 'zod';
import {
  answerableAmounts,
  countedPayment,
  isPayable,
  paymentAnswers,
  recordedByHand,
} from '#domain/order/order-balance';
import { isGateway } from '#domain/payment/surcharge';
import { roundMoney } from '#domain/pricing/round-money';
import { awaitsPurchasePayment } from '#domain/subscription/prepaid-delivery';
import { idSchema } from '../../arguments.ts';
import { callable } from '../../callable.ts';
import { sendShopMessage } from '../../chat/send-shop-message.ts';
import {
  findOrder,
  handlesOrders,
  managesOrders,
  orderNumberSchema,
} from '../../orders/status/find-order.ts';
import { rejectPayment } from '../reject-payment.ts';
import { amountSchema } from './order-choices.schema.ts';
import { acceptClaim, refuseClaim } from './payment-claim.ts';
import { receivePayment, recordReportedPayment, takeBackPayment } from './record-payment.ts';

const inputSchema = z.object({ orderId: orderNumberSchema });

/** Posts a note with a pay button to the customer's chat. */
export const sendPaymentRequest = callable({
  name: 'payments-sendPaymentRequest',
  allow: managesOrders,
  input: inputSchema.extend({ requestId: idSchema.optional() }),
  run: ({ orderId: orderNumber, requestId: id }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderNumber, caller, tx);
      if (order.payment.completed) rejectPayment('already-paid');
      if (!isPayable(order)) rejectPayment('not-payable');
      await sendShopMessage(
        order.userId,
        { id, type: 'order', status: 'PaymentRequest', orderId: orderNumber },
        tx,
      );
      return { status: 'success' };
    }),
});

/**
 * Records that the rest of an order was paid: agents the cash that they collect, staff any payment outside the app. Staff can also
 * record another `amount`, in every status, for example of a payment that they had not found before. `recorded` is what they saw as
 * recorded, so that a repeat changes nothing.
 */
export const updatePaymentComplete = callable({
  name: 'payments-updatePaymentComplete',
  allow: handlesOrders,
  input: inputSchema.extend({
    amount: amountSchema.positive().optional(),
    recorded: amountSchema.optional(),
  }),
  run: ({ orderId: orderNumber, amount, recorded = 0 }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderNumber, caller, tx);
      // The money for a subscription's day is recorded with the order that bought it.
      if (awaitsPurchasePayment(order)) rejectPayment('not-payable');
      if (amount && managesOrders(caller)) {
        const counted = recordedByHand(order);
        if (counted === roundMoney(recorded + amount)) return { status: 'success' };
        if (counted !== recorded) return { status: 'failed' };
        await receivePayment(order.id, roundMoney(amount), tx);
        return { status: 'success' };
      }
      const { payment, ledger } = order;
      const { completed, mode } = payment;
      // A gateway's payment of the whole order leaves nothing to report.
      const isReported = mode === 'cash' || !mode || (isGateway(mode) && !!ledger?.paid?.other);
      // A repeat succeeds. If the customer has paid in another way meanwhile, the agent must give the cash back.
      if (completed && isReported) return { status: 'success' };
      if (!completed && mode !== 'cash' && !managesOrders(caller)) rejectPayment('not-payable');
      await recordReportedPayment(order, tx);
      return { status: 'success' };
    }),
});

/**
 * Records staff's answer about a payment outside the app. Returns false if somebody else has answered, or if the amount has
 * changed since it was shown.
 */
export const reviewManualPayment = callable({
  name: 'payments-reviewManualPayment',
  allow: managesOrders,
  input: z.object({
    orderId: orderNumberSchema,
    amount: z.number().positive(),
    answer: z.enum(paymentAnswers),
  }),
  run: ({ orderId: orderNumber, amount, answer }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderNumber, caller, tx);
      // The order can have been paid since the question was asked, also with this payment.
      const amounts = answerableAmounts(order);
      if (amount !== amounts[answer]) return { success: false };
      if (answer === 'takenBack') await takeBackPayment(order, amount, tx);
      else if (answer === 'notPaidTwice') await tx.update(`orders/${order.id}`, { 'ledger.paidTwice': 0 });
      else if (answer === 'refused') await refuseClaim(order, tx);
      // The customer can have sent more than was recorded, for items that are missing since.
      else await acceptClaim(order, answer === 'paidOnce' ? countedPayment(order) : 0, tx);
      const isMissing = ['refused', 'takenBack', 'notPaidTwice'].includes(answer);
      const status = isMissing ? 'PaymentNotReceived' : 'PaymentMsg';
      await sendShopMessage(order.userId, { type: 'order', status, orderId: orderNumber }, tx);
      return { success: true };
    }),
});
