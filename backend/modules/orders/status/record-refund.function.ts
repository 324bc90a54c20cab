import { z } from 'zod';
import { owedByHand, recordRefund } from '#domain/order/order-balance';
import { voidedStatuses } from '#domain/order/order-status';
import { callable } from '../../callable.ts';
import { creditRefund } from '../refund.ts';
import { findOrder, managesOrders, orderNumberSchema } from './find-order.ts';

/** Settles what the shop owes a customer by hand: staff have returned it, or credit it to the wallet instead. */
export const recordManualRefund = callable({
  name: 'orders-recordManualRefund',
  allow: managesOrders,
  input: z.object({ orderId: orderNumberSchema, amount: z.number().positive(), toWallet: z.boolean() }),
  run: ({ orderId, amount, toWallet }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const order = await findOrder(orderId, caller, tx);
      // Somebody else has settled it, or the amount has changed since it was shown.
      if (amount !== owedByHand(order)) return { success: false };
      const refund = { balance: 0, cashback: 0, byHand: amount };
      if (toWallet) {
        const occasion = voidedStatuses.includes(order.status) ? 'onCancellation' : 'onDelivery';
        const label = ['ORDER_DETAILS', 'refund_to_wallet'] as const;
        return { success: await creditRefund(order, refund, { occasion, label, includesByHand: true }, tx) };
      }
      const { returned, refunded } = recordRefund(order, refund, 'byHand');
      await tx.update(`orders/${order.id}`, { 'ledger.returned': returned, 'ledger.refunded': refunded });
      return { success: true };
    }),
});
