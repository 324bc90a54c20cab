import { fieldOp, type WithId } from '#domain/cloud/values';
import { markUnavailable } from '#domain/order/edit-order';
import type { Order, PaidAmounts } from '#domain/order/order';
import { heldAmounts } from '#domain/order/order-balance';
import { voidedStatuses } from '#domain/order/order-status';
import { roundMoney } from '#domain/pricing/round-money';
import { awaitsPurchasePayment } from '#domain/subscription/prepaid-delivery';
import type { Transaction } from '#backend/engine/store/transaction';
import { listPurchasedDeliveries, purchasedSubscriptionId } from './purchased-deliveries.ts';

/** The units of a day that the customer does not get. */
export const countMissing = ({ status, products, unavailable = {} }: Order): number =>
  voidedStatuses.includes(status) ? products[0]!.quantity : (unavailable[0] ?? 0);

/** Takes units that a day lacks off the purchase, whose cash is still to be collected. */
export async function reducePurchase(day: WithId<Order>, units: number, tx: Transaction): Promise<void> {
  const { id, purchaseOrderId } = day.subscription ?? {};
  const purchase = purchaseOrderId && (await tx.read(`orders/${purchaseOrderId}`));
  if (!purchase) return;
  await releaseFunds(day, purchaseOrderId, tx);
  const index = purchase.products.findIndex((_, line) => purchasedSubscriptionId(purchase, line) === id);
  const unavailable = { ...purchase.unavailable, [index]: (purchase.unavailable?.[index] ?? 0) + units };
  await tx.update(`orders/${purchaseOrderId}`, markUnavailable(purchase, unavailable));
}

/**
 * Gives back to the purchase what the day no longer costs. One that was called off has nothing more to do with it, and what it has
 * refunded to the customer no longer pays for anything.
 */
async function releaseFunds(day: Order & { id: string }, purchaseOrderId: string, tx: Transaction) {
  const isVoid = voidedStatuses.includes(day.status);
  const price = isVoid ? 0 : day.totalAmountToPaid;
  const { funded = 0, id } = day.subscription!;
  const purchase = (await tx.read(`orders/${purchaseOrderId}`))!;
  const transferred: PaidAmounts = { ...purchase.ledger?.transferred };
  const paidForPurchase: PaidAmounts = { ...purchase.ledger?.paid };
  const paid: PaidAmounts = { ...day.ledger?.paid };
  const returned = isVoid ? day.ledger?.returned : undefined;
  let excess = Math.max(0, roundMoney(funded - price));
  for (const source of ['other', 'online', 'wallet', 'cashback'] as const) {
    const amount = Math.min(excess, paid[source] ?? 0);
    if (!amount) continue;
    paid[source] = roundMoney(paid[source]! - amount);
    transferred[source] = roundMoney((transferred[source] ?? 0) - amount);
    if (returned?.[source])
      paidForPurchase[source] = roundMoney((paidForPurchase[source] ?? 0) - returned[source]);
    excess = roundMoney(excess - amount);
  }
  await tx.update(`orders/${purchaseOrderId}`, {
    'ledger.transferred': transferred,
    'ledger.paid': paidForPurchase,
  });
  await tx.update(`orders/${day.id}`, {
    'ledger.paid': paid,
    ...(returned && { 'ledger.returned': fieldOp.delete }),
    ...(isVoid
      ? { subscription: { id }, payment: { completed: false, mode: null, details: null } }
      : { 'subscription.funded': Math.min(funded, price) }),
  });
}

/**
 * Moves an amount that was recorded by hand back from the deliveries to their purchase, because it has not arrived. Returns
 * false if a delivery has paid it back already, or has agreed on a refund.
 */
export async function reclaimFunds(
  { id: purchaseOrderId, userId, ledger }: WithId<Order>,
  amount: number,
  tx: Transaction,
): Promise<boolean> {
  let missing = amount;
  const shares = (await listPurchasedDeliveries(purchaseOrderId, userId, tx)).flatMap(day => {
    const isRefunded = day.status === 'Returned' || day.unavailableRefund;
    const share = isRefunded ? 0 : Math.min(missing, heldAmounts(day).other);
    missing = roundMoney(missing - share);
    return share > 0 ? [{ day, share }] : [];
  });
  if (missing > 0) return false;
  for (const { day, share } of shares)
    await tx.update(`orders/${day.id}`, {
      'ledger.paid.other': roundMoney(day.ledger!.paid!.other! - share),
      'subscription.funded': roundMoney(day.subscription!.funded! - share),
    });
  const { other = 0 } = ledger?.transferred ?? {};
  await tx.update(`orders/${purchaseOrderId}`, { 'ledger.transferred.other': roundMoney(other - amount) });
  return true;
}

/**
 * Leaves the days that were called off out of a purchase whose cash has to be collected again. What a day lacked before the cash
 * had come was taken off then.
 */
export async function dropCancelledDays({ id, userId }: WithId<Order>, tx: Transaction): Promise<void> {
  for (const day of await listPurchasedDeliveries(id, userId, tx))
    if (voidedStatuses.includes(day.status) && awaitsPurchasePayment(day))
      await reducePurchase(day, countMissing(day) - (day.unavailable?.[0] ?? 0), tx);
}
