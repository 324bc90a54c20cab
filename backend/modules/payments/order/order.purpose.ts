import { z } from 'zod';
import { isReleasedByFailedPayment } from '#domain/order/failed-payment';
import { isPayable } from '#domain/order/order-balance';
import { fromMinorUnits } from '#domain/payment/minor-units';
import type { OrderPurpose } from '#domain/payment/payment-attempt';
import { amountDue, paidOnline, priceOfReturns } from '#domain/payment/payment-terms';
import { maxShares, noWalletLimits, releasesLockedShares } from '#domain/payment/wallet-shares';
import { readOwnOrder } from '../../orders/read-own-order.ts';
import { findReservationIssue } from '../../orders/reserve-again.ts';
import { attemptPath } from '../attempts/stored-attempt.ts';
import type { PurposeHandler } from '../attempts/purpose-handler.ts';
import { orderChoicesSchema } from './order-choices.schema.ts';
import { prepareOrderPayment } from './prepare-order-payment.ts';
import { settleOrder } from './settle-order.ts';

export const orderRequestSchema = z.object({ type: z.literal('order'), order: orderChoicesSchema });

/** Pays an order, in full or in part. */
export const orderPurpose: PurposeHandler<z.output<typeof orderRequestSchema>, OrderPurpose> = {
  async findPreviousAttempt({ order: { id } }, uid, reader) {
    const { paymentAttemptId, payment } = await readOwnOrder(id, uid, reader);
    if (!paymentAttemptId || payment.completed) return paymentAttemptId;
    // A partial payment that is already on the order does not stand in for the rest.
    const previous = await reader.read(attemptPath(paymentAttemptId));
    return previous?.status === 'paid' ? undefined : paymentAttemptId;
  },

  async prepare({ order: choices }, { id: attemptId, userId, gateway }, tx) {
    const order = await readOwnOrder(choices.id, userId, tx);
    const prepared = await prepareOrderPayment(order, choices, gateway, tx);
    await tx.update(`orders/${order.id}`, {
      paymentAttemptId: attemptId,
      // Reserves the stock again while the customer pays.
      ...(isReleasedByFailedPayment(order) && { 'payment.status': 'pending' }),
    });
    const { totalAmountToPaid: total } = order;
    const atStart = { total, returnedPrice: priceOfReturns(order), paidOnline: paidOnline(order) };
    return {
      amount: amountDue(order, prepared.terms),
      purpose: { type: 'order', id: order.id, ...prepared, atStart },
    };
  },

  async isUsable({ userId, purpose: { id, terms, atStart } }, reader) {
    const order = await reader.read(`orders/${id}`);
    if (!order || !isPayable(order)) return false;
    const user = await reader.read(`users/${userId}`);
    // The cashback limits were checked at the start; only the balances matter now.
    const max = maxShares(order, user?.wallet ?? {}, noWalletLimits);
    return (
      order.totalAmountToPaid === atStart.total &&
      // Items returned since then are refunded. If staff have reduced the credit for earlier returns, the payment is too small.
      priceOfReturns(order) >= atStart.returnedPrice &&
      paidOnline(order) === atStart.paidOnline &&
      terms.walletAmount <= max.walletAmount &&
      terms.cashbackAmount <= max.cashbackAmount &&
      !releasesLockedShares(order, terms) &&
      !(await findReservationIssue({ ...order, id }, new Date(), reader))
    );
  },

  async settle({ id: attemptId, userId, gateway, reference, purpose }, { paymentId, amount, currency }, tx) {
    const order = await readOwnOrder(purpose.id, userId, tx);
    const online = fromMinorUnits(amount, currency);
    const details = { attemptId, reference, paymentId, amount: online };
    const { terms, schedule } = purpose;
    await settleOrder(order, { terms, schedule, mode: gateway, online, record: { details } }, tx);
  },

  async fail({ id: attemptId, purpose: { id } }, tx) {
    const order = await tx.read(`orders/${id}`);
    const isAwaited = order?.status === 'Pending' && order.payment.status === 'pending';
    if (isAwaited && order.paymentAttemptId === attemptId)
      await tx.update(`orders/${id}`, { 'payment.status': 'failed' });
  },
};
