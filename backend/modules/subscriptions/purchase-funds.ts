import type { WithId } from '#domain/cloud/values';
import { markUnavailable } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { subtractAmounts } from '#domain/order/order-balance';
import { voidedStatuses } from '#domain/order/order-status';
import type { Transaction } from '#backend/engine/store/transaction';
import { fundDeliveries } from './fund-deliveries.ts';
import { purchasedLineIndex } from './purchased-deliveries.ts';

/** The units of a day that the customer does not get. */
export const countMissing = ({ status, products, unavailable = {} }: Order): number =>
  voidedStatuses.includes(status) ? products[0]!.quantity : (unavailable[0] ?? 0);

/**
 * Takes units that a day lacks off the purchase, which is still to be paid. One that was called off has nothing more to do with it,
 * and what it has refunded no longer pays for anything.
 */
export async function reducePurchase(day: WithId<Order>, units: number, tx: Transaction): Promise<void> {
  const { id, purchaseOrderId } = day.subscription ?? {};
  if (!purchaseOrderId) return;
  const isVoid = voidedStatuses.includes(day.status);
  await fundDeliveries(purchaseOrderId, [isVoid ? { ...day, totalAmountToPaid: 0 } : day], tx);
  const purchase = (await tx.read(`orders/${purchaseOrderId}`))!;
  const { transferred, paid } = purchase.ledger!;
  if (isVoid)
    await tx.update(`orders/${day.id}`, {
      subscription: { id: id! },
      payment: { completed: false, mode: null, details: null },
    });
  const index = purchasedLineIndex(purchase, id!);
  const unavailable = { ...purchase.unavailable, [index]: (purchase.unavailable?.[index] ?? 0) + units };
  const refunded = isVoid ? day.ledger?.returned : undefined;
  await tx.update(`orders/${purchaseOrderId}`, {
    ...markUnavailable(purchase, unavailable),
    ...(refunded && {
      'ledger.transferred': subtractAmounts(transferred, refunded),
      'ledger.paid': subtractAmounts(paid, refunded),
    }),
  });
}
