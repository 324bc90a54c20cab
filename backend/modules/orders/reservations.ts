import type { CartItem } from '#domain/cart/cart-item';
import { getProductPath } from '#domain/cart/product-path';
import { unitsFromStock } from '#domain/order/edit-order';
import { isReleasedByFailedPayment } from '#domain/order/failed-payment';
import type { Order, OrderLedger, StockReservation } from '#domain/order/order';
import { voidedStatuses } from '#domain/order/order-status';
import { returnedUnits } from '#domain/order/returned-items';

/** The limited resources that an order reserves until it is cancelled or rejected, or its payment fails. */
export type Reservations = Pick<OrderLedger, 'stock' | 'coupon' | 'freeProducts' | 'slot'>;

export const noReservations: Reservations = { stock: [], coupon: '', freeProducts: [], slot: null };

export function requiredReservations(order: Order): Reservations {
  const { couponId, freeProductsAdded = [] } = order;
  // Units marked unavailable are physically missing, so they never return to stock.
  if (voidedStatuses.includes(order.status) || isReleasedByFailedPayment(order))
    return { ...noReservations, stock: countStock(order, (_, missing) => missing) };
  return {
    stock: countStock(order, units => units),
    coupon: couponId,
    freeProducts: freeProductsAdded,
    slot: requiredSlot(order),
  };
}

/** The units that the shop has to supply. It needs none for the items that are marked unavailable. */
export const suppliedStock = (order: Order): StockReservation[] =>
  countStock(order, (units, missing) => units - missing);

/** The units that have not come back. */
export const keptStock = (order: Order): StockReservation[] => {
  const returned = returnedUnits(order);
  return countStock(
    order,
    (units, _, index) => units - unitsFromStock(order.products[index]!, returned[index]),
  );
};

/** Counts some of each line's units, of which `missing` are marked unavailable. */
const countStock = (
  { products, unavailable = {} }: Order,
  count: (units: number, missing: number, index: number) => number,
): StockReservation[] =>
  requiredStock(
    products.map((line, index) => {
      const units = unitsFromStock(line);
      const supplied = unitsFromStock(line, line.quantity - (unavailable[index] ?? 0));
      return { ...line, quantity: count(units, units - supplied, index) };
    }),
  );

/** Subscriptions reserve no stock: each delivery gets its own order. */
const usesStock = ({ orderType }: CartItem) => !orderType || orderType === 'free';

export function requiredStock(lines: readonly CartItem[]): StockReservation[] {
  const reservations: StockReservation[] = [];
  for (const line of lines.filter(line => usesStock(line) && line.quantity)) {
    const product = getProductPath(line);
    const pack = line.pack?.weight ?? '';
    const existing = reservations.find(other => other.product === product && other.pack === pack);
    if (existing) existing.units += line.quantity;
    else reservations.push({ product, pack, units: line.quantity });
  }
  return reservations;
}

function requiredSlot({ scheduledDate, scheduledTime }: Order): Reservations['slot'] {
  return scheduledDate instanceof Date && scheduledTime
    ? { date: scheduledDate, start: scheduledTime.start, end: scheduledTime.end }
    : null;
}
