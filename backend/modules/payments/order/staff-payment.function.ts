import { z } from 'zod';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { isPayable, orderBalance } from '#domain/order/order-balance';
import { payableStatuses } from '#domain/order/order-status';
import { isGateway } from '#domain/payment/surcharge';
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

/** Records that the rest of an order was paid: agents the cash that they collect, staff any payment outside the app. */
export const updatePaymentComplete = callable({
  name: 'payments-updatePaymentComplete',
  allow: handlesOrders,
  input: inputSchema,
  run: ({ orderId: orderNumber }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderNumber, caller, tx);
      const { payment, ledger } = order;
      const { completed, mode } = payment;
      // A gateway's payment of the whole order leaves nothing to report.
      const isReported = mode === 'cash' || !mode || (isGateway(mode) && !!ledger?.paid?.other);
      // A repeat succeeds. If the customer has paid in another way meanwhile, the agent must give the cash back.
      if (completed && isReported) return { status: 'success' };
      if (mode !== 'cash' && !managesOrders(caller)) rejectPayment('not-payable');
      await recordReportedPayment(order, tx);
      return { status: 'success' };
    }),
});

/** Marks an order as paid with the amount that is still due. Throws if the order cannot be paid. */
export async function recordReportedPayment(order: WithId<Order>, tx: Transaction): Promise<void> {
  if (order.payment.completed) rejectPayment('already-paid');
  const { due } = orderBalance(order);
  // Nothing is due once an order has more paid than its available items cost.
  if (due > 0 ? !isPayable(order) : !payableStatuses.includes(order.status)) rejectPayment('not-payable');
  await tx.update(`orders/${order.id}`, {
    'payment.completed': true,
    // An earlier attempt that failed no longer matters.
    ...(order.payment.status && { 'payment.status': 'completed' }),
    ...(order.ledger && { 'ledger.paid.other': roundMoney((order.ledger.paid?.other ?? 0) + due) }),
  });
  await removePaymentPrompts(order.userId, order.orderId!, tx);
}
