import { markUnavailable } from '#domain/order/edit-order';
import { priceNotDue } from '#domain/order/order-balance';
import { voidedStatuses } from '#domain/order/order-status';
import { roundMoney } from '#domain/pricing/round-money';
import { awaitsPurchasePayment } from '#domain/subscription/prepaid-delivery';
import { onWrite } from '#backend/engine/store/trigger';
import { fundDeliveries } from './fund-deliveries.ts';
import { countMissing, purchasedLineIndex } from './purchased-deliveries.ts';

/**
 * Lowers what is still due for a subscription when one of its days is called off, cannot be supplied in full, or comes back. It has
 * to run before the refund of a cancelled order, because what the day has received goes back to its purchase.
 */
export const reduceUnpaidPurchase = onWrite('orders/{id}', async ({ before, after, ids: [dayId] }, tx) => {
  const { id, purchaseOrderId } = before?.subscription ?? {};
  if (!before || !after || !purchaseOrderId) return;
  const path = `orders/${purchaseOrderId}` as const;
  const notDue = priceNotDue(after) - priceNotDue(before);
  if (notDue) {
    const { ledger } = (await tx.read(path))!;
    await tx.update(path, { 'ledger.notDue': roundMoney((ledger!.notDue ?? 0) + notDue) });
  }

  const units = countMissing(after) - countMissing(before);
  if (units <= 0 || !awaitsPurchasePayment(before)) return;
  const isVoid = voidedStatuses.includes(after.status);
  const totalAmountToPaid = isVoid ? 0 : after.totalAmountToPaid;
  await fundDeliveries(purchaseOrderId, [{ ...after, id: dayId!, totalAmountToPaid }], tx);
  // One that was called off has nothing more to do with its purchase.
  if (isVoid)
    await tx.update(`orders/${dayId!}`, {
      subscription: { id: id! },
      payment: { completed: false, mode: null, details: null },
    });
  const purchase = (await tx.read(path))!;
  const index = purchasedLineIndex(purchase, id!);
  const unavailable = { ...purchase.unavailable, [index]: (purchase.unavailable?.[index] ?? 0) + units };
  await tx.update(path, markUnavailable(purchase, unavailable));
});
