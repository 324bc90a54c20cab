import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import {
  awaitsPrice,
  isPayable,
  orderBalance,
  subtractAmounts,
  suppliedPrice,
} from '#domain/order/order-balance';
import { voidedStatuses } from '#domain/order/order-status';
import { roundMoney } from '#domain/pricing/round-money';
import type { Transaction } from '#backend/engine/store/transaction';
import { removePaymentPrompts } from '../../chat/send-shop-message.ts';
import { rejectPayment } from '../reject-payment.ts';

/** Marks an order as paid with the amount that is still due. Throws if the order cannot be paid. */
export async function recordReportedPayment(order: WithId<Order>, tx: Transaction): Promise<void> {
  if (order.payment.completed) rejectPayment('already-paid');
  const { due } = orderBalance(order);
  // Nothing is due once an order has more paid than its available items cost. A quotation without prices is not free.
  const isFree = due === 0 && !voidedStatuses.includes(order.status) && !awaitsPrice(order);
  if (!isFree && !isPayable(order)) rejectPayment('not-payable');
  await tx.update(`orders/${order.id}`, {
    'payment.completed': true,
    // An earlier attempt that failed no longer matters.
    ...(order.payment.status && { 'payment.status': 'completed' }),
    ...(order.ledger && { 'ledger.paid.other': roundMoney((order.ledger.paid?.other ?? 0) + due) }),
  });
  await removePaymentPrompts(order.userId, order.orderId!, tx);
}

/** Counts money that has arrived outside the app, in every status. What the order does not need is owed to the customer. */
export async function receivePayment(id: string, amount: number, tx: Transaction): Promise<void> {
  const order = { ...(await tx.read(`orders/${id}`))!, id };
  const { due } = orderBalance(order);
  const { paid, paidTwice = 0 } = order.ledger!;
  const ofPrice = Math.min(amount, due);
  if (isPayable(order) && ofPrice === due) await recordReportedPayment(order, tx);
  else await tx.update(`orders/${id}`, { 'ledger.paid.other': roundMoney((paid?.other ?? 0) + ofPrice) });
  await tx.update(`orders/${id}`, { 'ledger.paidTwice': roundMoney(paidTwice + amount - ofPrice) });
}

/** Makes an amount due again that was recorded although it has not arrived. Nothing else changes. */
export async function takeBackPayment(order: WithId<Order>, amount: number, tx: Transaction): Promise<void> {
  const { paid, returned = {} } = order.ledger!;
  const { status: _status, ...payment } = order.payment;
  const mode = payment.mode === 'cash' ? 'cash' : null;
  const { other = 0, ...verified } = returned;
  // What has gone back to the wallet or through a gateway must not count for the customer's next payment.
  const kept = subtractAmounts(subtractAmounts(paid, verified), { other: amount });
  const unpaid: Order = {
    ...order,
    // A paid order keeps the price of missing items in its total until they are refunded.
    ...(order.unavailableRefund && { totalAmountToPaid: suppliedPrice(order), unavailableRefund: 0 }),
    payment: { ...payment, completed: false, mode, details: null },
    ledger: { ...order.ledger!, paid: kept, returned: { other } },
  };
  const details = mode && { amount: orderBalance(unpaid).due };
  const { totalAmountToPaid, unavailableRefund = 0 } = unpaid;
  await tx.update(`orders/${order.id}`, {
    totalAmountToPaid,
    unavailableRefund,
    payment: { ...unpaid.payment, details },
    'ledger.paid': kept,
    'ledger.returned': { other },
  });
}
