import { needsDeliveryTime } from '../delivery/delivery-methods.ts';
import type { Order } from '../order/order.ts';

/** Whether the order has bought a subscription of which at least one day has an order. */
export const hasOrderedDays = ({ ledger }: Pick<Order, 'ledger'>): boolean =>
  ledger?.transferred !== undefined;

/** Whether the order has bought nothing but subscriptions that have not begun, so that nobody has to do anything for it yet. */
export const awaitsFirstDay = (order: Pick<Order, 'ledger' | 'products'>): boolean =>
  !hasOrderedDays(order) &&
  !needsDeliveryTime(order.products) &&
  order.products.some(({ orderType }) => orderType === 'subscription');
