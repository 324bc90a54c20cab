import { randomUUID } from 'node:crypto';
import { getProductPath } from '#domain/cart/product-path';
import type { WithId } from '#domain/cloud/values';
import { hasActiveAgent } from '#domain/delivery/delivery-status';
import type { Order } from '#domain/order/order';
import { readSettings } from '#domain/settings/read-settings';
import { findDeliveryObstacle } from '#domain/subscription/delivery-obstacle';
import {
  appendDelivery,
  deliversOn,
  endOfDelivery,
  rescheduleNext,
} from '#domain/subscription/delivery-schedule';
import type { ProductSubscription } from '#domain/subscription/product-subscription';
import { getNextDate } from '#domain/subscription/subscription-progress';
import { fromShopTime, toShopTime } from '#domain/time/shop-clock';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import type { Transaction } from '#backend/engine/store/transaction';
import { announceOrder } from '../delivery/assign-agent.ts';
import { readShopNow } from '../orders/read-shop-now.ts';
import { buildDeliveryOrder } from './build-delivery-order.ts';
import { findEditedAddress } from './edited-address.ts';
import { fundDeliveries } from './fund-deliveries.ts';
import { purchasedLineIndex } from './purchased-deliveries.ts';

export interface SubscriptionDelivery {
  subscriptionId: string;
  day: string;
}

const RETRY_INTERVAL_MS = 30 * 60_000;

/**
 * Queues the job for the start of the next delivery day, or for its next try if it waits. After downtime that is in the past, so
 * it runs at once.
 */
export async function enqueueNextOrder(
  subscriptionId: string,
  subscription: ProductSubscription,
  timeZone: string,
  tx: Transaction,
): Promise<void> {
  const day = getNextDate(subscription);
  if (!day) return;
  const end = endOfDelivery(subscription, day, timeZone);
  const due =
    subscription.postponed?.day === day
      ? new Date(Math.min(+tx.now + RETRY_INTERVAL_MS, +end))
      : fromShopTime(day, '00:00', timeZone);
  await tx.enqueue('createDeliveryOrder', { subscriptionId, day }, due);
}

/**
 * Creates the order of one delivery day, and queues the next day. If something stands in its way, it is tried again until its
 * time is over. The order, the subscription's progress and the next job commit together, so no day is lost or ordered twice.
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
      const isDue = day <= toShopTime(tx.now, timeZone).day;
      const progress = isDue
        ? ((await moveDay(subscription, day, timeZone, tx)) ??
          (await orderDay(subscription, day, timeZone, tx)))
        : {};
      await tx.update(path, progress);
      await enqueueNextOrder(subscriptionId, { ...subscription, ...progress }, timeZone, tx);
    };
  },
);

/**
 * A subscription that is paused, or could not be supplied in time, gets the day at its end instead, and a day on which the shop no
 * longer delivers moves to the next one on which it does. Returns undefined if the day stays.
 */
async function moveDay(
  subscription: ProductSubscription,
  day: string,
  timeZone: string,
  tx: Transaction,
): Promise<Partial<ProductSubscription> | undefined> {
  const { active, ordersAt, postponed } = subscription;
  const delivery = await readSettings(tx, 'features/delivery');
  const atEnd = () => appendDelivery(subscription, day, ordersAt, delivery);
  if (!active) return { ordersAt: atEnd() };
  if (!deliversOn(day, delivery)) return { ordersAt: rescheduleNext(subscription, delivery).ordersAt };
  if (tx.now < endOfDelivery(subscription, day, timeZone)) return undefined;
  // Nothing has stood in the way of a day that was never tried, but nobody could deliver while the server was off.
  return { ordersAt: atEnd(), postponed: postponed?.day === day ? postponed : { day, reason: 'shop' } };
}

/** Places the day's order, or says why it waits. */
async function orderDay(
  subscription: WithId<ProductSubscription>,
  day: string,
  timeZone: string,
  tx: Transaction,
): Promise<Partial<ProductSubscription>> {
  const { userId, line, purchaseOrderId } = subscription;
  const product = await tx.read(getProductPath(line));
  // Another vendor may have the product by now. Price and name stay as they were agreed.
  const { vendorId = '' } = product ?? line;
  const current = {
    ...subscription,
    ...(await findEditedAddress(subscription, tx)),
    line: { ...line, vendorId },
  };
  // Random, because customers choose the ids of their own orders and could take one that is predictable.
  const id = randomUUID();
  const date = fromShopTime(day, '12:00', timeZone);
  const order = buildDeliveryOrder(current, { id, at: tx.now, date });

  const purchase = purchaseOrderId ? await tx.read(`orders/${purchaseOrderId}`) : undefined;
  const reason = findDeliveryObstacle(order, {
    ...(await readShopNow(order, tx)),
    findProduct: () => product,
    store: await readSettings(tx, 'settings/store'),
    customer: await tx.read(`users/${userId}`),
    purchase,
  });
  if (!reason) {
    const progress = await placeOrder(subscription, order, tx);
    // What does not have to wait is ordered at the start of the day.
    const isLate = +tx.now - +fromShopTime(day, '00:00', timeZone) >= RETRY_INTERVAL_MS;
    if (isLate) await announceLateOrder(id, tx);
    return progress;
  }
  const postponed = { day, reason, ...(purchase && { orderId: purchase.orderId! }) };
  return { postponed, active: reason !== 'deleted' };
}

async function placeOrder(
  { id: subscriptionId, purchaseOrderId, payment, orderCreated, qtyPerDay }: WithId<ProductSubscription>,
  order: Order,
  tx: Transaction,
): Promise<Pick<ProductSubscription, 'orderCreated'>> {
  const id = order.msgId;
  await tx.set(`orders/${id}`, order);
  const ordered = orderCreated + qtyPerDay;
  if (purchaseOrderId) {
    const purchase = (await tx.read(`orders/${purchaseOrderId}`))!;
    const index = purchasedLineIndex(purchase, subscriptionId);
    await tx.update(`orders/${purchaseOrderId}`, { [`ledger.ordered.${index}`]: ordered });
    await fundDeliveries(purchaseOrderId, [{ ...order, id }], tx);
  } else if (payment?.completed)
    await tx.update(`orders/${id}`, { 'ledger.paid': { online: order.totalAmountToPaid } });
  return { orderCreated: ordered };
}

/**
 * Notifies the agent of an order that comes after the others of its day, or staff if it has none: they may have left already. What
 * has waited is tried every half hour, so they are notified once in that time.
 */
async function announceLateOrder(id: string, tx: Transaction): Promise<void> {
  const order = (await tx.read(`orders/${id}`))!;
  const agentId = hasActiveAgent(order) ? order.deliveryAgentId : undefined;
  const halfHour = Math.floor(+tx.now / RETRY_INTERVAL_MS);
  const isAnnounced = await tx.isDuplicateWrite(`late-orders/${halfHour}/${agentId ?? 'staff'}`);
  if (!isAnnounced) await announceOrder(order, tx, agentId);
}
