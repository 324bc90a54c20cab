import { needsDeliveryTime } from '../delivery/delivery-methods.ts';
import { missingFromVendor } from '../vendor/vendor-order.ts';
import { isOnlyMembershipLeft, unitsFromStock } from './edit-order.ts';
import { isReleasedByFailedPayment } from './failed-payment.ts';
import type { OrderLine } from './order-line.ts';
import { undispatchedStatuses } from './order-status.ts';
import type { Order } from './order.ts';

/** A vendor's view of an order leaves out lines, and keeps the `index` of the others. */
type Line = OrderLine & { index?: number };

export type OrderToPack = Pick<Order, 'status' | 'payment' | 'unavailable'> & { products: readonly Line[] };

/**
 * Returns the lines that still have to be handed over, with the quantity that can be supplied. What a vendor has dispatched is
 * done for them, but shop and agent still have to deliver it.
 */
export function goodsToDeliver(order: OrderToPack, by: 'shop' | 'vendor'): Line[] {
  if (!undispatchedStatuses.includes(order.status) || isReleasedByFailedPayment(order)) return [];
  return suppliedGoods(order).filter(line => by === 'shop' || line.vendorStatus?.status !== 'dispatched');
}

/**
 * Returns the goods that the order brings its customer, whatever its status. A membership is not delivered, and the days of a
 * subscription have orders of their own.
 */
export function suppliedGoods(order: Pick<OrderToPack, 'products' | 'unavailable'>): Line[] {
  const { products, unavailable = {} } = order;
  if (isOnlyMembershipLeft(order)) return [];
  return products
    .map((line, position) => {
      const marked = unavailable[line.index ?? position] ?? 0;
      const supplied = line.quantity - Math.max(marked, missingFromVendor(line));
      return { ...line, quantity: unitsFromStock(line, supplied) };
    })
    .filter(line => line.quantity > 0 && needsDeliveryTime([line]));
}
