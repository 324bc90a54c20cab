import type { OrderLine } from '../order/order-line.ts';
import type { Order } from '../order/order.ts';

/**
 * Returns the lines that must still match the catalog before the order can be paid. Once the order is confirmed, the shop is
 * bound to its price and has kept its stock. The payment page and the server both ask here.
 */
export function linesToRevalidate({
  status,
  orderType,
  products,
  unavailable,
}: Pick<Order, 'status' | 'orderType' | 'products' | 'unavailable'>): OrderLine[] {
  // A subscription's delivery has the price agreed for the plan.
  if (status !== 'Pending' || orderType === 'subscription') return [];
  // The shop has already decided how much of an unavailable line it supplies, and has often taken the product off sale. A free
  // product that is gone does not keep the customer from buying the rest.
  return products.filter(({ orderType }, index) => orderType !== 'free' && !unavailable?.[index]);
}
