import { z } from 'zod';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import {
  isOwedForProof,
  manualRefund,
  orderBalance,
  owedByHand,
  recordRefund,
  refundOutcomes,
  revocablePaidBack,
  type RefundOutcome,
} from '#domain/order/order-balance';
import { voidedStatuses } from '#domain/order/order-status';
import { roundMoney } from '#domain/pricing/round-money';
import type { Transaction } from '#backend/engine/store/transaction';
import { callable } from '../../callable.ts';
import { toRefusedPayment } from '../../payments/order/payment-claim.ts';
import { creditRefund } from '../refund.ts';
import { findOrder, managesOrders, orderNumberSchema } from './find-order.ts';

const refundSchema = z.object({ orderId: orderNumberSchema, amount: z.number().positive() });

/** Earlier apps send `toWallet` instead of an outcome. */
const earlierRefundSchema = refundSchema
  .extend({ toWallet: z.boolean() })
  .transform(({ toWallet, ...refund }) => {
    const outcome: RefundOutcome = toWallet ? 'toWallet' : 'paidBack';
    return { ...refund, outcome };
  });

/**
 * Settles what the shop owes a customer by hand: staff have returned it, credit it to the wallet instead, or have never
 * received it.
 */
export const recordManualRefund = callable({
  name: 'orders-recordManualRefund',
  allow: managesOrders,
  input: z.union([refundSchema.extend({ outcome: z.enum(refundOutcomes) }), earlierRefundSchema]),
  run: ({ orderId, amount, outcome }, { caller, backend: { store } }) =>
    store.transaction(async tx => {
      const stored = await findOrder(orderId, caller, tx);
      if (outcome === 'notPaidBack') return { success: await takeBackPaidBack(stored, amount, tx) };
      // Somebody else has settled it, or the amount has changed since it was shown.
      if (amount !== owedByHand(stored)) return { success: false };
      if (outcome === 'notReceived') return { success: await dropProof(stored, tx) };
      // What was sent for a paid order counts as received, now that it goes back.
      const { paid, paidTwice = 0 } = stored.ledger!;
      const received = { ...paid, other: roundMoney((paid?.other ?? 0) + paidTwice) };
      const order = { ...stored, ledger: { ...stored.ledger!, paid: received } };
      const refund = manualRefund(stored);
      const changes = paidTwice ? { 'ledger.paid': received, 'ledger.paidTwice': 0 } : {};
      if (outcome === 'toWallet') {
        const isReturn = order.ledger.returnRefund !== undefined;
        const ofOrder = isReturn ? 'onReturn' : 'onDelivery';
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
          'ledger.beforePaidBack': {
            amount,
            paid,
            paidTwice,
            returned: stored.ledger!.returned ?? {},
            refunded: stored.ledger!.refunded ?? {},
          },
          'ledger.returned': returned,
          'ledger.refunded': refunded,
        });
      }
      return { success: true };
    }),
});

/** Lists an amount as owed again that staff have recorded as paid back. */
async function takeBackPaidBack(order: WithId<Order>, amount: number, tx: Transaction): Promise<boolean> {
  if (amount !== revocablePaidBack(order)) return false;
  const { amount: _, ...before } = order.ledger!.beforePaidBack!;
  const { beforePaidBack: __, ...ledger } = order.ledger!;
  await tx.update(`orders/${order.id}`, { ledger: { ...ledger, ...before } });
  return true;
}

/** Takes back what was recorded on the customer's word. Returns false if the shop owes more than that. */
async function dropProof(order: WithId<Order>, tx: Transaction): Promise<boolean> {
  if (!isOwedForProof(order)) return false;
  const { byHand } = orderBalance(order).refund;
  await tx.update(`orders/${order.id}`, {
    'ledger.paidTwice': 0,
    'ledger.refused': toRefusedPayment(order, { amount: owedByHand(order) }),
    // If only a second payment was owed, the order stays paid.
    ...(byHand && {
      'ledger.paid.other': roundMoney(order.ledger!.paid!.other! - byHand),
      'payment.completed': false,
      'payment.status': 'failed',
    }),
  });
  return true;
}
