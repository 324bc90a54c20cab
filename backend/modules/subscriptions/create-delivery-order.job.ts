import { randomUUID } from 'node:crypto';
import { getProductPath } from '#domain/cart/product-path';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { readSettings } from '#domain/settings/read-settings';
import { findDeliveryObstacle, type DeliveryObstacle } from '#domain/subscription/delivery-obstacle';
import { appendDelivery, deliversOn, rescheduleNext } from '#domain/subscription/delivery-schedule';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import { getNextDate } from '#domain/subscription/subscription-progress';
import { fromShopTime, toShopTime } from '#domain/time/shop-clock';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import type { Transaction } from '#backend/engine/store/transaction';
import { readShopNow } from '../orders/read-shop-now.ts';
import { buildDeliveryOrder } from './build-delivery-order.ts';
import { fundDeliveries } from './fund-deliveries.ts';

export interface SubscriptionDelivery {
  subscriptionId: string;
  day: string;
}

/** Queues the job for the start of the next delivery day. After downtime that is in the past, so it runs at once. */
export async function enqueueNextOrder(
  subscriptionId: string,
  subscription: ProductSubscription,
  timeZone: string,
  tx: Transaction,
): Promise<void> {
  const day = getNextDate(subscription);
  if (!day) return;
  await tx.enqueue('createDeliveryOrder', { subscriptionId, day }, fromShopTime(day, '00:00', timeZone));
}

/**
 * Creates the order of one delivery day, and queues the next day. A subscription that is paused, or cannot be supplied,
 * gets the day at its end instead, and a day on which the shop no longer delivers moves to the next one on which it does.
 * The order, the subscription's progress and the next job commit together, so no day is lost or ordered twice.
 */
export const createDeliveryOrder = defineJob(
  'createDeliveryOrder',
  async ({ subscriptionId, day }, backend: BackendContext) => {
    const { timeZone } = await backend.environment();
    // While the clock is weeks ahead for a moment, every day until then seems to have come.
    await backend.clock.settled();
    return async tx => {
      const path = `subscriptions/${subscriptionId}` as const;
      const subscription = await tx.read(path);
      if (!subscription || subscription.ended || getNextDate(subscription) !== day) return;
      // The job is early if the shop's time zone has changed since it was queued.
      const today = toShopTime(tx.now, timeZone).day;
      const isDue = day <= today;
      const { ordersAt, active } = subscription;
      const delivery = await readSettings(tx, 'features/delivery');
      let progress: Partial<ProductSubscription> = {};
      if (isDue && !active) progress = { ordersAt: appendDelivery(subscription, day, ordersAt, delivery) };
      else if (isDue && !deliversOn(day, delivery))
        progress = { ordersAt: rescheduleNext(subscription, delivery).ordersAt };
      else if (isDue) {
        const order = await buildNextOrder(subscription, day, timeZone, tx);
        const { purchaseOrderId } = subscription;
        const purchase = purchaseOrderId ? await tx.read(`orders/${purchaseOrderId}`) : undefined;
        const reason = await findObstacle(subscription, order, purchase, tx);
        progress = reason
          ? {
              ordersAt: appendDelivery(subscription, day, ordersAt, delivery),
              postponed: { day, reason, ...(purchase && { orderId: purchase.orderId! }) },
              active: reason !== 'deleted',
            }
          : await placeOrder(subscription, order, tx);
      }
      await tx.update(path, progress);
      await enqueueNextOrder(subscriptionId, { ...subscription, ...progress }, timeZone, tx);
    };
  },
);

async function buildNextOrder(
  subscription: WithId<ProductSubscription>,
  day: string,
  timeZone: string,
  tx: Transaction,
): Promise<Order> {
  const { line } = subscription;
  // Another vendor may have the product by now. Price and name stay as they were agreed.
  const { vendorId = '' } = (await tx.read(getProductPath(line))) ?? line;
  const date = fromShopTime(day, '12:00', timeZone);
  // Random, because customers choose the ids of their own orders and could take one that is predictable.
  const id = randomUUID();
  return buildDeliveryOrder({ ...subscription, line: { ...line, vendorId } }, { id, at: tx.now, date });
}

async function findObstacle(
  { userId, line }: ProductSubscription,
  order: Order,
  purchase: Order | undefined,
  tx: Transaction,
): Promise<DeliveryObstacle | undefined> {
  const product = await tx.read(getProductPath(line));
  return findDeliveryObstacle(order, {
    ...(await readShopNow(order, tx)),
    findProduct: () => product,
    store: await readSettings(tx, 'settings/store'),
    customer: await tx.read(`users/${userId}`),
    purchase,
  });
}

async function placeOrder(
  { purchaseOrderId, payment, orderCreated, qtyPerDay }: ProductSubscription,
  order: Order,
  tx: Transaction,
): Promise<Pick<ProductSubscription, 'orderCreated'>> {
  const id = order.msgId;
  await tx.set(`orders/${id}`, order);
  if (purchaseOrderId) await fundDeliveries(purchaseOrderId, [{ ...order, id }], tx);
  else if (payment?.completed)
    await tx.update(`orders/${id}`, { 'ledger.paid': { online: order.totalAmountToPaid } });
  return { orderCreated: orderCreated + qtyPerDay };
}
