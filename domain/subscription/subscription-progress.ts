import type { ProductSubscription } from './product-subscription.ts';

export type Progress = Pick<ProductSubscription, 'ordersAt' | 'orderCreated' | 'qtyPerDay'>;

const countCreatedOrders = ({ orderCreated, qtyPerDay }: Progress): number => orderCreated / qtyPerDay;

/** The first day that has no order yet. Undefined once the subscription is completed. */
export const getNextDate = (subscription: Progress): string | undefined =>
  subscription.ordersAt[countCreatedOrders(subscription)];

/**
 * Whether some of the plan's days have no order yet. One that is paused goes on later, and for one that has ended, staff decide
 * what becomes of the rest of its price.
 */
export const hasDeliveriesLeft = (subscription: Progress): boolean => getNextDate(subscription) !== undefined;
