import { fieldOp } from '#domain/cloud/values';
import type { PaidAmounts } from '#domain/order/order';
import { voidedStatuses } from '#domain/order/order-status';
import {
  hasSettledPayment,
  heldAmounts,
  isBillable,
  refundableAmount,
  splitRefund,
} from '#domain/order/order-balance';
import { roundMoney } from '#domain/pricing/round-money';
import type { Transaction } from '#backend/engine/store/transaction';
import { creditRefund, refundCancelledOrder } from '../orders/refund.ts';

/** Cashback is spent first, so that no refund turns it into money. */
const SOURCES = ['cashback', 'wallet', 'online', 'other'] as const;

/**
 * Moves a delivery's price from the order that bought the subscription to the delivery's own order, so that only one
 * of them can refund it. Moves what has been paid so far; call it again when more arrives.
 */
export async function fundDelivery(id: string, purchaseOrderId: string, tx: Transaction): Promise<void> {
  const delivery = (await tx.read(`orders/${id}`))!;
  const purchase = (await tx.read(`orders/${purchaseOrderId}`))!;
  const available = heldAmounts(purchase);
  const transferred: PaidAmounts = { ...purchase.ledger?.transferred };
  const paid: PaidAmounts = { ...delivery.ledger?.paid };
  const fundedBefore = delivery.subscription?.funded ?? 0;
  let funded = fundedBefore;
  const target = Math.min(delivery.totalAmountToPaid, funded + refundableAmount(purchase));
  for (const source of SOURCES) {
    const amount = roundMoney(Math.min(available[source], target - funded));
    if (amount <= 0) continue;
    transferred[source] = roundMoney((transferred[source] ?? 0) + amount);
    paid[source] = roundMoney((paid[source] ?? 0) + amount);
    funded = roundMoney(funded + amount);
  }
  // A payment mode that the customer has only chosen has not paid for anything.
  const { mode, optionName } = isBillable(purchase) ? purchase.payment : { mode: null };
  await tx.update(`orders/${purchaseOrderId}`, { 'ledger.transferred': transferred });
  await tx.update(`orders/${id}`, {
    'ledger.paid': paid,
    // Nothing more will come from a paid purchase. A refund that was rounded up can leave it short by less than a unit.
    'subscription.funded': hasSettledPayment(purchase) ? delivery.totalAmountToPaid : funded,
    'payment.mode': mode,
    'payment.optionName': optionName ?? fieldOp.delete,
  });

  // A day that was cancelled or returned before its money arrived is refunded now.
  if (voidedStatuses.includes(delivery.status)) await refundCancelledOrder(id, tx);
  if (delivery.status === 'Returned') await refundReturnedDay(id, roundMoney(funded - fundedBefore), tx);
}

/** Gives back what has arrived for a returned day. Staff could not refund it when the goods came back. */
async function refundReturnedDay(id: string, amount: number, tx: Transaction): Promise<void> {
  const order = { ...(await tx.read(`orders/${id}`))!, id };
  const refund = splitRefund(order, amount);
  await creditRefund(order, refund, { occasion: 'onReturn', label: ['SHARED', 'returned'] }, tx);
  if (!refund.byHand) return;
  const { paid, paidTwice = 0 } = order.ledger!;
  await tx.update(`orders/${id}`, {
    'ledger.paid.other': roundMoney(paid!.other! - refund.byHand),
    'ledger.paidTwice': roundMoney(paidTwice + refund.byHand),
  });
}
