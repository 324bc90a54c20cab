import { awaitsPurchasePayment } from '#domain/subscription/prepaid-delivery';
import { onWrite } from '#backend/engine/store/trigger';
import { countMissing, reducePurchase } from './purchase-funds.ts';

/**
 * Lowers the cash that is collected for a subscription when one of its days is called off, or cannot be supplied in full, before
 * that cash has come. It has to run before the refund of a cancelled order, because what the day has received goes back to its
 * purchase.
 */
export const reduceUnpaidPurchase = onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => {
  if (!before || !after || !awaitsPurchasePayment(before)) return;
  const units = countMissing(after) - countMissing(before);
  if (units > 0) await reducePurchase({ ...after, id: id! }, units, tx);
});
