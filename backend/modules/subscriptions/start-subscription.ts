import { readSettings } from '#domain/settings/read-settings';
import { scheduleDeliveries } from '#domain/subscription/delivery-schedule';
import type {
  ProductSubscription,
  Recipient,
  SubscriptionTerms,
} from '#domain/subscription/product-subscription';
import type { Transaction } from '#backend/engine/store/transaction';
import { loadPricingContext } from '../orders/checkout/order-settings.ts';
import { enqueueNextOrder } from './create-delivery-order.job.ts';

type NewSubscription = SubscriptionTerms &
  Recipient &
  Pick<ProductSubscription, 'purchaseOrderId' | 'payment'>;

/** The id of a subscription that is bought without an order. A checkout keeps its `requestId` in every payment mode. */
export const directSubscriptionId = (uid: string, requestId: string) => `${uid}-${requestId}`;

/** Stores a subscription that has been paid or set to cash, and schedules its deliveries. */
export async function startSubscription(id: string, fields: NewSubscription, tx: Transaction): Promise<void> {
  const { timeZone } = await loadPricingContext(fields.userId, tx.now, tx);
  const subscription: ProductSubscription = {
    ...fields,
    user: { id: fields.userId, name: fields.userName },
    createdAt: tx.now,
    active: true,
    ordersAt: scheduleDeliveries(fields, tx.now, await readSettings(tx, 'features/delivery'), timeZone),
    orderCreated: 0,
  };
  await tx.set(`subscriptions/${id}`, subscription);
  await enqueueNextOrder(id, subscription, timeZone, tx);
}
