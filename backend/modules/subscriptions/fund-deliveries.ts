import { fieldOp, type WithId } from '#domain/cloud/values';
import type { Order, PaidAmounts } from '#domain/order/order';
import { heldAmounts, isBillable, priceNotDue, totalOf } from '#domain/order/order-balance';
import { roundMoney } from '#domain/pricing/round-money';
import type { Transaction } from '#backend/engine/store/transaction';

/** Cashback is spent first, so that no refund turns it into money. */
const SOURCES = ['cashback', 'wallet', 'online', 'other'] as const;

/**
 * Shares out what the order that bought a subscription has received among these deliveries, so that only one order can refund it.
 * Each gets its price, the oldest one first, as far as the money goes. They keep what they have refunded. Call it whenever the
 * purchase has received more or less, or a delivery costs less.
 */
export async function fundDeliveries(
  purchaseOrderId: string,
  days: readonly WithId<Order>[],
  tx: Transaction,
): Promise<void> {
  const purchase = (await tx.read(`orders/${purchaseOrderId}`))!;
  const available = heldAmounts(purchase);
  const transferred: PaidAmounts = { ...purchase.ledger?.transferred };
  const move = (source: keyof PaidAmounts, amount: number) => {
    available[source] = roundMoney(available[source] - amount);
    transferred[source] = roundMoney((transferred[source] ?? 0) + amount);
  };
  for (const { ledger } of days)
    for (const source of SOURCES)
      move(source, roundMoney((ledger?.returned?.[source] ?? 0) - (ledger?.paid?.[source] ?? 0)));
  const { completed, mode, optionName } = isBillable(purchase)
    ? purchase.payment
    : { completed: false, mode: null };

  const oldestFirst = days.toSorted((a, b) => +a.createdAt - +b.createdAt);
  for (const day of oldestFirst) {
    const { id, totalAmountToPaid, ledger } = day;
    const price = totalAmountToPaid - priceNotDue(day);
    const paid: PaidAmounts = { ...ledger?.returned };
    for (const source of SOURCES) {
      const missing = roundMoney(price - totalOf(paid));
      const amount = Math.min(available[source], missing, totalOf(available));
      if (amount <= 0) continue;
      move(source, amount);
      paid[source] = roundMoney((paid[source] ?? 0) + amount);
    }
    await tx.update(`orders/${id}`, {
      'ledger.paid': paid,
      // Nothing more will come from a paid purchase. Staff can have refunded more for its goods than they cost.
      'subscription.funded': completed ? totalAmountToPaid : totalOf(paid),
      'payment.mode': mode,
      'payment.optionName': optionName ?? fieldOp.delete,
    });
  }
  await tx.update(`orders/${purchaseOrderId}`, { 'ledger.transferred': transferred });
}
