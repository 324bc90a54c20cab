import type { CartItem } from '#domain/cart/cart-item';
import { productPathOf } from '#domain/cart/product-path';
import type { Order, OrderLedger, StockReservation } from '#domain/order/order';
import { voidedStatuses } from '../coupons/check-coupon.ts';

/** What an order keeps from others, as long as it can still come to something. */
export type Reservations = Pick<OrderLedger, 'stock' | 'coupon' | 'freeProducts' | 'slot'>;

export const noReservations: Reservations = { stock: [], coupon: '', freeProducts: [], slot: null };

export function requiredReservations(order: Order): Reservations {
  const { status, payment, products, unavailable = {}, couponId, freeProductsAdded = [] } = order;
  // Pieces that could not be found are on no shelf, whatever becomes of the order.
  const lost = () =>
    requiredStock(products.map((line, place) => ({ ...line, quantity: unavailable[place] ?? 0 })));
  if (voidedStatuses.includes(status)) return { ...noReservations, stock: lost() };
  // Somebody else may buy what was not paid; whoever tries again is asked whether it is still there.
  const isGivenUp = status === 'Pending' && !payment.completed && payment.status === 'failed';
  return {
    stock: isGivenUp || status === 'Returned' ? lost() : requiredStock(products),
    coupon: couponId,
    freeProducts: freeProductsAdded,
    slot: isGivenUp ? null : slotOf(order),
  };
}

/** Subscriptions take their goods day by day, with orders of their own. */
const isStocked = ({ orderType }: CartItem) => !orderType || orderType === 'free';

export function requiredStock(lines: readonly CartItem[]): StockReservation[] {
  const held: StockReservation[] = [];
  for (const line of lines.filter(line => isStocked(line) && line.quantity)) {
    const product = productPathOf(line);
    const pack = line.pack?.weight ?? '';
    const same = held.find(other => other.product === product && other.pack === pack);
    if (same) same.units += line.quantity;
    else held.push({ product, pack, units: line.quantity });
  }
  return held;
}

function slotOf({ scheduledDate, scheduledTime }: Order): Reservations['slot'] {
  return scheduledDate instanceof Date && scheduledTime
    ? { date: scheduledDate, start: scheduledTime.start, end: scheduledTime.end }
    : null;
}
