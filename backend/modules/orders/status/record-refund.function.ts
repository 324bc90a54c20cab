import { z } from 'zod';
import { owedByHand, recordRefund } from '#domain/order/order-balance';
import { voidedStatuses } from '#domain/order/order-status';
import { roundMoney } from '#domain/pricing/round-money';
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
      const stored = await findOrder(orderId, caller, tx);
      // Somebody else has settled it, or the amount has changed since it was shown.
      if (amount !== owedByHand(stored)) return { success: false };
      // What was sent for a paid order counts as received, now that it goes back.
      const { paid, paidTwice = 0 } = stored.ledger!;
      const received = { ...paid, other: roundMoney((paid?.other ?? 0) + paidTwice) };
      const order = { ...stored, ledger: { ...stored.ledger!, paid: received } };
      const refund = { balance: 0, cashback: 0, byHand: amount };
      if (toWallet) {
        const ofOrder = voidedStatuses.includes(order.status) ? 'onCancellation' : 'onDelivery';
        const options = {
          occasion: paidTwice ? 'secondPayment' : ofOrder,
          label: ['ORDER_DETAILS', 'refund_to_wallet'],
          includesByHand: true,
        } as const;
        if (!(await creditRefund(order, refund, options, tx))) return { success: false };
      } else {
        const { returned, refunded } = recordRefund(order, refund, 'byHand');
        await tx.update(`orders/${order.id}`, { 'ledger.returned': returned, 'ledger.refunded': refunded });
      }
      if (paidTwice)
        await tx.update(`orders/${order.id}`, { 'ledger.paid': received, 'ledger.paidTwice': 0 });
      return { success: true };
    }),
});
