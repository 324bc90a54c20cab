import { z } from 'zod';
import { manualRefund, owedByHand, recordRefund, refundOutcomes } from '#domain/order/order-balance';
import { voidedStatuses } from '#domain/order/order-status';
import { roundMoney } from '#domain/pricing/round-money';
import { callable } from '../../callable.ts';
import { creditRefund } from '../refund.ts';
import { findOrder, managesOrders, orderNumberSchema } from './find-order.ts';

/** Settles what the shop owes a customer by hand: staff have returned it, or credit it to the wallet instead. */
export const recordManualRefund = callable({
  name: 'orders-recordManualRefund',
  allow: managesOrders,
  input: z.object({
    orderId: orderNumberSchema,
    amount: z.number().positive(),
    outcome: z.enum(refundOutcomes),
  }),
  run: ({ orderId, amount, outcome }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const stored = await findOrder(orderId, caller, tx);
      // Somebody else has settled it, or the amount has changed since it was shown.
      if (amount !== owedByHand(stored)) return { success: false };
      // What was sent for a paid order counts as received, now that it goes back.
      const { paid, paidTwice = 0 } = stored.ledger!;
      const received = { ...paid, other: roundMoney((paid?.other ?? 0) + paidTwice) };
      const order = { ...stored, ledger: { ...stored.ledger!, paid: received } };
      const refund = manualRefund(stored);
      const changes = paidTwice ? { 'ledger.paid': received, 'ledger.paidTwice': 0 } : {};
      if (outcome === 'toWallet') {
        const ofOrder = order.returned ? 'onReturn' : 'onDelivery';
        const occasion = voidedStatuses.includes(order.status) ? 'onCancellation' : ofOrder;
        const options = {
          occasion: paidTwice ? 'secondPayment' : occasion,
          label: ['ORDER_DETAILS', 'refund_to_wallet'],
          includesByHand: true,
          changes,
        } as const;
        if (!(await creditRefund(order, refund, options, tx))) return { success: false };
      } else {
        const { returned, refunded } = recordRefund(order, refund, 'byHand');
        await tx.update(`orders/${order.id}`, {
          ...changes,
          'ledger.returned': returned,
          'ledger.refunded': refunded,
        });
      }
      return { success: true };
    }),
});
