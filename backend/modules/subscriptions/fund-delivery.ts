import type { PaidAmounts } from '#domain/order/order';
import { voidedStatuses } from '#domain/order/order-status';
import { heldAmounts, refundableAmount } from '#domain/order/order-balance';
import { roundMoney } from '#domain/pricing/round-money';
import type { Transaction } from '#backend/engine/store/transaction';
import { refundCancelledOrder } from '../orders/refund.ts';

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
  let funded = delivery.subscription?.funded ?? 0;
  const target = Math.min(delivery.totalAmountToPaid, funded + refundableAmount(purchase));
  for (const source of SOURCES) {
    const amount = roundMoney(Math.min(available[source], target - funded));
    if (amount <= 0) continue;
    transferred[source] = roundMoney((transferred[source] ?? 0) + amount);
    paid[source] = roundMoney((paid[source] ?? 0) + amount);
    funded = roundMoney(funded + amount);
  }
  await tx.update(`orders/${purchaseOrderId}`, { 'ledger.transferred': transferred });
  await tx.update(`orders/${id}`, {
    'ledger.paid': paid,
    'subscription.funded': funded,
    'payment.mode': purchase.payment.mode,
  });

  // A day that was cancelled before its money arrived is refunded now.
  if (!voidedStatuses.includes(delivery.status)) return;
  await refundCancelledOrder(id, tx);
}
