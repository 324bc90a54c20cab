import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import { usesLeft } from '#domain/coupon/eligibility';
import { countFreePlaces, isSameSlot, slotsDocumentId } from '#domain/delivery/delivery-slots';
import { isReleasedByFailedPayment } from '#domain/order/failed-payment';
import type { Order, StockReservation } from '#domain/order/order';
import type { OrderRejection } from '#domain/order/order-rejection';
import { undispatchedStatuses } from '#domain/order/order-status';
import { sum } from '#domain/pricing/line-amounts';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';
import { countRecentOrders } from './checkout/accept-order.ts';
import { noReservations, requiredReservations, type Reservations } from './reservations.ts';
import { findUnits, getStock } from './update-reservations.ts';

/*
 * An order reserves stock, a delivery time and a coupon before it is paid. What one customer holds in this way is limited, so
 * that others still get their share. Anybody can buy the last piece or take the last delivery time, but who holds a lot
 * without paying has to leave as much to others.
 */

/** Of so many products, a customer may hold one piece more than they leave to others. A basket can consist of last pieces. */
const MAX_LAST_PIECES = 75;
/** How many pieces more than that a customer may hold, of all products together. */
const MAX_FURTHER_UNITS = 20;
const MAX_DELIVERY_TIMES = 5;
/** A customer who has received and paid an order may hold this many times more. */
const REGULAR_CUSTOMER_FACTOR = 5;
/** Staff have had the time to look at an older order. */
const UNCHECKED_MS = minutes(24 * 60);
/** How often a day a customer can try to pay orders that are older than that, because what they reserve is not counted. */
const olderOrderLimiter = new SharedRateLimiter('olderOrders', 10, UNCHECKED_MS);
/** The most unpaid orders of a customer in that time. Only orders that reserve something scarce are refused for it. */
const MAX_UNPAID_ORDERS = 60;
/**
 * An order that takes less of every stock is not checked, which saves time. The more orders the customer has placed within the
 * hour, the less that is: a whole day of unchecked orders leaves others a third of the stock.
 */
const MIN_CHECKED_SHARE = 0.01;

/**
 * Returns why an order that is not paid yet cannot make these reservations, or undefined if others still get their share. Call
 * it before they are made.
 */
export async function findShareIssue(
  order: WithId<Order>,
  added: Reservations,
  tx: Transaction,
): Promise<OrderRejection | undefined> {
  if (!(await isUnpaid(order, tx))) return undefined;
  const { timeZone } = await readSettings(tx, 'settings/environment');
  const [places, uses, stock] = await Promise.all([
    countPlacesOfDay(added.slot, timeZone, tx),
    countFreeUses(added.coupon, tx),
    findScarceStock(added.stock, order.userId, tx),
  ]);
  if (places === Infinity && uses === Infinity && !stock.length) return undefined;

  const held = await listOtherReservations(order, tx);
  if (held.length >= MAX_UNPAID_ORDERS) return 'too-many-orders';
  const usesHeld = held.filter(({ coupon }) => coupon === added.coupon).length;
  if (!leavesEnough(usesHeld, uses)) return 'coupon-used-up';
  const days = held.flatMap(({ slot }) => (slot ? [slotsDocumentId(slot.date, timeZone)] : []));
  const day = added.slot && slotsDocumentId(added.slot.date, timeZone);
  if (!leavesEnough(days.filter(other => other === day).length, places)) return 'delivery-time-taken';

  const share = Math.max(
    places === Infinity ? 0 : (days.length + 1) / MAX_DELIVERY_TIMES,
    await calculateStockShare(stock, held.map(({ stock }) => stock).flat(), tx),
  );
  const isWithinShare =
    share <= 1 || (share <= REGULAR_CUSTOMER_FACTOR && (await isRegularCustomer(order.userId, tx)));
  return isWithinShare ? undefined : 'too-much-unpaid';
}

/** The same for an order that is paid again after a failed payment has released it, or for another delivery time. */
export async function findRenewedShareIssue(
  order: WithId<Order>,
  schedule: Partial<Pick<Order, 'scheduledDate' | 'scheduledTime'>> = {},
  tx: Transaction,
): Promise<OrderRejection | undefined> {
  const isReleased = isReleasedByFailedPayment(order);
  if (!isOnTrust(order) || (!isReleased && !schedule.scheduledDate)) return undefined;
  const isOlder = order.createdAt <= countedSince(tx);
  if (isOlder && !(await olderOrderLimiter.tryConsume(tx, order.userId))) return 'too-many-orders';
  const payment = { ...order.payment, status: 'pending' } as const;
  const required = requiredReservations({ ...order, ...schedule, payment });
  return findShareIssue(order, isReleased ? required : { ...noReservations, slot: required.slot }, tx);
}

/** Whether the customer can take one more. The last one is for somebody who holds none. */
export const leavesEnough = (held: number, free: number): boolean => !held || held + 1 <= free - 1;

/** The free places of all times on the slot's day. A time without a limit has `Infinity`. */
async function countPlacesOfDay(
  slot: Reservations['slot'],
  timeZone: string,
  tx: Transaction,
): Promise<number> {
  if (!slot) return Infinity;
  const day = await tx.read(`features/delivery/manageSlots/${slotsDocumentId(slot.date, timeZone)}`);
  if (!day?.slots.some(managed => isSameSlot(managed, slot))) return Infinity;
  return sum(day.slots.filter(({ active }) => active).map(countFreePlaces));
}

/** How often the coupon can still be used. `Infinity` if that is more than one customer can take. */
async function countFreeUses(couponId: string, tx: Transaction): Promise<number> {
  const coupon = couponId ? await tx.read(`features/coupons/codes/${couponId}`) : undefined;
  const uses = coupon ? usesLeft(coupon) : Infinity;
  return uses > 2 * MAX_UNPAID_ORDERS ? Infinity : uses;
}

async function readStock({ product: path, pack }: StockReservation, tx: Transaction): Promise<number> {
  const product = await tx.read(path);
  return Number.parseInt((product && getStock(product, pack)) || '0', 10);
}

/** Returns the items of which the order takes a notable part. Backorders and untracked stock take nothing from others. */
async function findScarceStock(
  items: readonly StockReservation[],
  userId: string,
  tx: Transaction,
): Promise<StockReservation[]> {
  const stocks = await Promise.all(items.map(item => readStock(item, tx)));
  const minShare = MIN_CHECKED_SHARE / Math.max(1, await countRecentOrders(userId, tx));
  return items.filter(({ units }, index) => units >= stocks[index]! * minShare && stocks[index]! > 0);
}

/**
 * Returns how far the customer would use up their share of the stock: more than 1 is too much. Returns 0 if `added` leaves as
 * many units as it takes: what others have bought since must not keep the customer from ordering.
 */
async function calculateStockShare(
  added: readonly StockReservation[],
  held: readonly StockReservation[],
  tx: Transaction,
): Promise<number> {
  const toKey = ({ product, pack }: StockReservation) => JSON.stringify([product, pack]);
  const items = new Map<string, StockReservation>();
  for (const item of [...held, ...added])
    items.set(toKey(item), { ...item, units: item.units + (items.get(toKey(item))?.units ?? 0) });
  /** By item, how many units more than they leave to others the customer would hold. */
  const excesses = new Map<string, number>();
  const addExcess = async ([key, item]: [string, StockReservation]) => {
    const left = Math.max(0, (await readStock(item, tx)) - findUnits(added, item));
    if (item.units > left) excesses.set(key, item.units - left);
  };
  await Promise.all([...items].map(addExcess));
  if (!added.some(item => excesses.has(toKey(item)))) return 0;
  const furtherUnits = sum([...excesses.values()]) - excesses.size;
  return Math.max(excesses.size / MAX_LAST_PIECES, furtherUnits / MAX_FURTHER_UNITS);
}

/** Rounded to the hour, because only a query that stays the same is prefetched. */
const countedSince = ({ now }: Transaction): Date =>
  new Date(Math.floor(now.getTime() / minutes(60)) * minutes(60) - UNCHECKED_MS);

/** What the customer's other orders of the last day reserve, unless staff have confirmed them or their money has arrived. */
async function listOtherReservations(
  { id, userId }: WithId<Order>,
  tx: Transaction,
): Promise<Reservations[]> {
  const orders = await tx.list('orders', {
    where: [
      ['userId', '==', userId],
      ['createdAt', '>', countedSince(tx)],
      ['status', 'in', undispatchedStatuses],
      ['payment.status', '!=', 'failed'],
      // Leaves out an order that is being created. With it, the query would have to wait until it is stored.
      ['orderId', '!=', null],
    ],
    ...newestFirst('createdAt'),
    limit: MAX_UNPAID_ORDERS,
  });
  return orders.flatMap(order => (order.id !== id && order.ledger && isOnTrust(order) ? [order.ledger] : []));
}

/** Whether neither money nor staff stand behind the order. */
function isOnTrust(order: Order): boolean {
  const { status, autoConfirmOrder, totalAmountToPaid } = order;
  const isUnchecked = status === 'Pending' || (status === 'Confirmed' && autoConfirmOrder);
  // An order that costs nothing is complete without any money.
  return isUnchecked && !(order.payment.completed && totalAmountToPaid > 0);
}

/** The order that bought a subscription can have paid for its deliveries, too. */
async function isUnpaid(order: Order, tx: Transaction): Promise<boolean> {
  const { subscription, payment } = order;
  if (!subscription) return isOnTrust(order);
  const { purchaseOrderId } = subscription;
  const purchase = purchaseOrderId && (await tx.read(`orders/${purchaseOrderId}`));
  return purchase ? isOnTrust(purchase) : !payment.completed;
}

async function isRegularCustomer(userId: string, tx: Transaction): Promise<boolean> {
  const where = [
    ['userId', '==', userId],
    ['status', '==', 'Delivered'],
    ['payment.completed', '==', true],
  ] as const;
  return (await tx.list('orders', { where, limit: 1 })).length > 0;
}
