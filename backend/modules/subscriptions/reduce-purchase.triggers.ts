import { markUnavailable } from '#domain/order/edit-order';
import type { Order, PaidAmounts } from '#domain/order/order';
import { voidedStatuses } from '#domain/order/order-status';
import { roundMoney } from '#domain/pricing/round-money';
import { awaitsPurchaseCash } from '#domain/subscription/prepaid-delivery';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { purchasedSubscriptionId } from './purchased-deliveries.ts';

/**
 * Lowers the cash that is collected for a subscription when one of its days is called off, or cannot be supplied in full, before
 * that cash has come. It has to run before the refund of a cancelled order, because what the day has received goes back to its
 * purchase.
 */
export const reduceUnpaidPurchase = onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => {
  const purchaseOrderId = after?.subscription?.purchaseOrderId;
  if (!before || !purchaseOrderId || !awaitsPurchaseCash(before)) return;
  const units = countMissing(after) - countMissing(before);
  const purchase = units > 0 ? await tx.read(`orders/${purchaseOrderId}`) : undefined;
  if (!purchase) return;
  await releaseFunds({ ...after, id: id! }, purchaseOrderId, tx);
  const index = purchase.products.findIndex(
    (_, line) => purchasedSubscriptionId(purchase, line) === after.subscription!.id,
  );
  const unavailable = { ...purchase.unavailable, [index]: (purchase.unavailable?.[index] ?? 0) + units };
  await tx.update(`orders/${purchaseOrderId}`, markUnavailable(purchase, unavailable));
});

/** The units of a day that the customer does not get. */
const countMissing = ({ status, products, unavailable = {} }: Order): number =>
  voidedStatuses.includes(status) ? products[0]!.quantity : (unavailable[0] ?? 0);

/** Gives back to the purchase what the day no longer costs. One that was called off has nothing more to do with it. */
async function releaseFunds(day: Order & { id: string }, purchaseOrderId: string, tx: Transaction) {
  const isVoid = voidedStatuses.includes(day.status);
  const price = isVoid ? 0 : day.totalAmountToPaid;
  const { funded = 0, id } = day.subscription!;
  const purchase = (await tx.read(`orders/${purchaseOrderId}`))!;
  const transferred: PaidAmounts = { ...purchase.ledger?.transferred };
  const paid: PaidAmounts = { ...day.ledger?.paid };
  let excess = Math.max(0, roundMoney(funded - price));
  for (const source of ['other', 'online', 'wallet', 'cashback'] as const) {
    const amount = Math.min(excess, paid[source] ?? 0);
    if (!amount) continue;
    paid[source] = roundMoney(paid[source]! - amount);
    transferred[source] = roundMoney((transferred[source] ?? 0) - amount);
    excess = roundMoney(excess - amount);
  }
  await tx.update(`orders/${purchaseOrderId}`, { 'ledger.transferred': transferred });
  await tx.update(`orders/${day.id}`, {
    'ledger.paid': paid,
    ...(isVoid
      ? { subscription: { id }, payment: { completed: false, mode: null, details: null } }
      : { 'subscription.funded': Math.min(funded, price) }),
  });
}
