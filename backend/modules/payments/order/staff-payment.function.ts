import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { fieldOp, type WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import {
  awaitsPrice,
  isPayable,
  orderBalance,
  paymentAnswers,
  refusedPayment,
  revocablePayment,
} from '#domain/order/order-balance';
import { payableStatuses } from '#domain/order/order-status';
import { isGateway } from '#domain/payment/surcharge';
import { roundMoney } from '#domain/pricing/round-money';
import { awaitsPurchasePayment } from '#domain/subscription/prepaid-delivery';
import type { Transaction } from '#backend/engine/store/transaction';
import { idSchema } from '../../arguments.ts';
import { callable } from '../../callable.ts';
import { removeLastNote, removePaymentPrompts, sendShopMessage } from '../../chat/send-shop-message.ts';
import {
  findOrder,
  handlesOrders,
  managesOrders,
  orderNumberSchema,
} from '../../orders/status/find-order.ts';
import { rejectPayment } from '../reject-payment.ts';
import { acceptClaim, refuseClaim, takeBackPayment, undoRefusal } from './payment-claim.ts';
import { toReplacedPayment } from './settle-order.ts';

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

/** Records that the rest of an order was paid: agents the cash that they collect, staff any payment outside the app. */
export const updatePaymentComplete = callable({
  name: 'payments-updatePaymentComplete',
  allow: handlesOrders,
  input: inputSchema,
  run: ({ orderId: orderNumber }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderNumber, caller, tx);
      // The money for a subscription's day is recorded with the order that bought it.
      if (awaitsPurchasePayment(order)) rejectPayment('not-payable');
      const { payment, ledger } = order;
      const { completed, mode } = payment;
      // A gateway's payment of the whole order leaves nothing to report.
      const isReported = mode === 'cash' || !mode || (isGateway(mode) && !!ledger?.paid?.other);
      // A repeat succeeds. If the customer has paid in another way meanwhile, the agent must give the cash back.
      if (completed && isReported) return { status: 'success' };
      if (mode !== 'cash' && !managesOrders(caller)) rejectPayment('not-payable');
      // It may be this payment, which would then count twice. An agent holds the cash.
      if (order.claim && managesOrders(caller))
        throw new ApiError('conflict', 'The customer has reported a payment, which has to be checked first');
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
      const { claim, userId } = order;
      const recorded = revocablePayment(order);
      if (answer === 'undone') {
        const refused = refusedPayment(order);
        if (refused?.amount !== amount) return { success: false };
        await undoRefusal(order, refused, tx);
        await removeLastNote(userId, { status: 'PaymentNotReceived', orderId: orderNumber }, tx);
        return { success: true };
      }
      if (answer === 'takenBack') {
        if (claim || recorded?.amount !== amount) return { success: false };
        await takeBackPayment(order, recorded, tx);
      } else {
        if (claim?.amount !== amount) return { success: false };
        await (answer === 'accepted' ? acceptClaim : refuseClaim)(order, claim, tx);
      }
      const status = answer === 'accepted' ? 'PaymentMsg' : 'PaymentNotReceived';
      await sendShopMessage(userId, { type: 'order', status, orderId: orderNumber }, tx);
      return { success: true };
    }),
});

/** Marks an order as paid with the amount that is still due. Throws if the order cannot be paid. */
export async function recordReportedPayment(order: WithId<Order>, tx: Transaction): Promise<void> {
  if (order.payment.completed) rejectPayment('already-paid');
  const { due } = orderBalance(order);
  const { mode } = order.payment;
  const refused = order.ledger?.refused;
  // Nothing is due once an order has more paid than its available items cost. A quotation without prices is not free.
  const isFree = due === 0 && payableStatuses.includes(order.status) && !awaitsPrice(order);
  if (!isFree && !isPayable(order)) rejectPayment('not-payable');
  await tx.update(`orders/${order.id}`, {
    'payment.completed': true,
    // An earlier attempt that failed no longer matters.
    ...(order.payment.status && { 'payment.status': 'completed' }),
    ...(order.ledger && { 'ledger.paid.other': roundMoney((order.ledger.paid?.other ?? 0) + due) }),
    ...(due > 0 && { 'ledger.recorded': { amount: due, replaced: toReplacedPayment(order) } }),
    // It is the payment that staff have not found before, unless the customer has paid cash instead.
    ...(refused && (refused.wasRecorded || mode !== 'cash') && { 'ledger.refused': fieldOp.delete }),
  });
  await removePaymentPrompts(order.userId, order.orderId!, tx);
}
