import { isBillable } from '../order/order-balance.ts';
import { findOrderObstacles, type ShopNow } from '../order/order-obstacles.ts';
import type { Order } from '../order/order.ts';
import { acceptsOrders } from '../settings/shop-offer.ts';
import type { StoreSettings } from '../settings/store-settings.ts';
import type { User } from '../user/user.ts';

/**
 * Why a subscription's delivery waits, or had to move to another day. "deleted": the product is gone for good, so the subscription
 * is paused. "unpaid": its order is neither paid nor agreed in cash.
 */
export type DeliveryObstacle = 'shop' | 'product' | 'deleted' | 'unpaid' | 'customer';

interface DeliveryDay extends ShopNow {
  store: Partial<StoreSettings>;
  customer: User | undefined;
  /** The order that bought the subscription. */
  purchase: Order | undefined;
}

/** Returns why the day's order cannot be placed, or undefined if it can. */
export function findDeliveryObstacle(
  order: Order,
  { store, customer, purchase, ...shop }: DeliveryDay,
): DeliveryObstacle | undefined {
  if (customer?.active === false) return 'customer';
  const { supply, time } = findOrderObstacles(order, shop);
  // This does not change, so the customer must not be asked to pay first.
  if (supply === 'deleted') return 'deleted';
  if (purchase && !isBillable(purchase)) return 'unpaid';
  if (time || !acceptsOrders(store)) return 'shop';
  return supply && 'product';
}
