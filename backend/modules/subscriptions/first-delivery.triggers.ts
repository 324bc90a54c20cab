import { fieldOp } from '#domain/cloud/values';
import { readSettings } from '#domain/settings/read-settings';
import { hasOrderedDays } from '#domain/subscription/ordered-days';
import { listPurchasedPlans, type ProductSubscription } from '#domain/subscription/product-subscription';
import { getNextDate } from '#domain/subscription/subscription-progress';
import { fromShopTime } from '#domain/time/shop-clock';
import { onWrite } from '#backend/engine/store/trigger';
import { purchasedSubscriptionId } from './purchased-deliveries.ts';

const nextDateOf = (subscription: ProductSubscription | undefined) =>
  subscription && !subscription.ended ? getNextDate(subscription) : undefined;

/** Stores the date of the first delivery in the order that bought the subscriptions, until a delivery has its own order. */
export const updateFirstDelivery = onWrite('subscriptions/{id}', async ({ before, after }, tx) => {
  const { purchaseOrderId } = after ?? before ?? {};
  if (!purchaseOrderId || nextDateOf(before) === nextDateOf(after)) return;
  const purchase = await tx.read(`orders/${purchaseOrderId}`);
  if (!purchase) return;
  const days: string[] = [];
  for (const { index } of hasOrderedDays(purchase) ? [] : listPurchasedPlans(purchase)) {
    const day = nextDateOf(await tx.read(`subscriptions/${purchasedSubscriptionId(purchase, index)}`));
    if (day) days.push(day);
  }
  const [first] = days.sort();
  const { timeZone } = await readSettings(tx, 'settings/environment');
  const firstDeliveryOn = first ? fromShopTime(first, '12:00', timeZone) : fieldOp.delete;
  await tx.update(`orders/${purchaseOrderId}`, { firstDeliveryOn });
});
