import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { isPayable } from '#domain/payment/is-payable';
import { paidOnline } from '#domain/payment/payment-terms';
import { debitedShares } from '#domain/payment/wallet-shares';
import { roundMoney } from '#domain/pricing/round-money';
import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import { callable } from '../../callable.ts';
import { removePaymentPrompts, sendShopMessage } from '../../chat/send-shop-message.ts';
import { rejectPayment } from '../reject-payment.ts';

const orderNumberSchema = z.object({ orderId: z.int().positive() });

const managesOrders = (caller: Caller) => hasPermission(caller, 'admin-orders');

/** A delivery agent finds only the orders that are assigned to them. */
async function findOrder(orderId: number, caller: Caller, tx: Transaction): Promise<WithId<Order>> {
  const [order] = await tx.list<Order>('orders', { where: [['orderId', '==', orderId]], limit: 1 });
  if (!order || !(managesOrders(caller) || order.deliveryAgentId === caller.uid))
    throw new ApiError('not-found', 'Order not found');
  return order;
}

/** Posts a note with a pay button to the customer's chat. */
export const sendPaymentRequest = callable({
  name: 'payments-sendPaymentRequest',
  allow: managesOrders,
  input: orderNumberSchema,
  run: ({ orderId }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderId, caller, tx);
      if (!isPayable(order)) rejectPayment('not-payable');
      await sendShopMessage(order.userId, { type: 'order', status: 'PaymentRequest', orderId }, tx);
      return { status: 'success' };
    }),
});

/** Records that the cash of a cash-on-delivery order has been collected. */
export const updatePaymentComplete = callable({
  name: 'payments-updatePaymentComplete',
  allow: caller => managesOrders(caller) || caller.role === 'deliveryAgent',
  input: orderNumberSchema,
  run: ({ orderId }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderId, caller, tx);
      if (!order.payment.completed) await recordCashCollected(order, tx);
      return { status: 'success' };
    }),
});

/** Marks a cash order as paid. Throws for any other order. */
export async function recordCashCollected(order: WithId<Order>, tx: Transaction): Promise<void> {
  if (order.payment.mode !== 'cash' || !isPayable(order)) rejectPayment('not-payable');
  const { walletAmount, cashbackAmount } = debitedShares(order);
  const cash = roundMoney(order.totalAmountToPaid - walletAmount - cashbackAmount - paidOnline(order));
  await tx.update(`orders/${order.id}`, {
    'payment.completed': true,
    ...(order.ledger && { 'ledger.paid.other': Math.max(0, cash) }),
  });
  await removePaymentPrompts(order.userId, order.orderId!, tx);
}
