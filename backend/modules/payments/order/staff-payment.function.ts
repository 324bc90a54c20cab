import { z } from 'zod';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { isPayable } from '#domain/payment/is-payable';
import { paidOnline } from '#domain/payment/payment-terms';
import { debitedShares } from '#domain/payment/wallet-shares';
import { roundMoney } from '#domain/pricing/round-money';
import type { Transaction } from '#backend/engine/store/transaction';
import { callable } from '../../callable.ts';
import { removePaymentPrompts, sendShopMessage } from '../../chat/send-shop-message.ts';
import {
  findOrder,
  handlesOrders,
  managesOrders,
  orderNumberSchema,
} from '../../orders/status/find-order.ts';
import { rejectPayment } from '../reject-payment.ts';

const inputSchema = z.object({ orderId: orderNumberSchema });

/** Posts a note with a pay button to the customer's chat. */
export const sendPaymentRequest = callable({
  name: 'payments-sendPaymentRequest',
  allow: managesOrders,
  input: inputSchema,
  run: ({ orderId: orderNumber }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderNumber, caller, tx);
      if (order.payment.completed) rejectPayment('already-paid');
      if (!isPayable(order)) rejectPayment('not-payable');
      await sendShopMessage(
        order.userId,
        { type: 'order', status: 'PaymentRequest', orderId: orderNumber },
        tx,
      );
      return { status: 'success' };
    }),
});

/** Records that the cash of a cash-on-delivery order has been collected. */
export const updatePaymentComplete = callable({
  name: 'payments-updatePaymentComplete',
  allow: handlesOrders,
  input: inputSchema,
  run: ({ orderId: orderNumber }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderNumber, caller, tx);
      const { completed, mode } = order.payment;
      // A repeat succeeds. If the customer has paid in another way meanwhile, the agent must give the cash back.
      if (!completed || mode !== 'cash') await recordCashCollected(order, tx);
      return { status: 'success' };
    }),
});

/** Marks a cash order as paid. Throws for any other order. */
export async function recordCashCollected(order: WithId<Order>, tx: Transaction): Promise<void> {
  if (order.payment.completed) rejectPayment('already-paid');
  if (order.payment.mode !== 'cash' || !isPayable(order)) rejectPayment('not-payable');
  const { walletAmount, cashbackAmount } = debitedShares(order);
  const cash = roundMoney(order.totalAmountToPaid - walletAmount - cashbackAmount - paidOnline(order));
  await tx.update(`orders/${order.id}`, {
    'payment.completed': true,
    ...(order.ledger && { 'ledger.paid.other': Math.max(0, cash) }),
  });
  await removePaymentPrompts(order.userId, order.orderId!, tx);
}
