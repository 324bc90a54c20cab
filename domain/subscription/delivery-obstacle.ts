import { isDayClosed } from '../delivery/delivery-slots.ts';
import type { DayOfSlots } from '../delivery/delivery-settings.ts';
import { isPaidByClaim } from '../order/order-balance.ts';
import type { Order } from '../order/order.ts';
import { findPack } from '../product/find-pack.ts';
import { isOnSale } from '../product/listing.ts';
import type { Product } from '../product/product.ts';
import { canSupply } from '../product/stock.ts';
import { acceptsOrders } from '../settings/shop-offer.ts';
import type { StoreSettings } from '../settings/store-settings.ts';
import type { User } from '../user/user.ts';
import type { ProductSubscription } from './product-subscription.ts';

/**
 * Why a subscription has no delivery on a planned day. "deleted": the product is gone for good, so the subscription is paused.
 */
export type DeliveryObstacle = 'shop' | 'product' | 'deleted' | 'payment' | 'customer';

interface DeliveryDay {
  /** The planned day and today, in the shop's time zone: "2026-12-21". */
  day: string;
  today: string;
  store: Partial<StoreSettings>;
  /** The day's slots, if staff have configured them. */
  daySlots: DayOfSlots | undefined;
  product: Product | undefined;
  customer: User | undefined;
  /** The order that bought the subscription. */
  purchase: Order | undefined;
}

/** Asks the questions of a checkout again, on the day of the delivery. Returns undefined if the day can be supplied. */
export function findDeliveryObstacle(
  { line, product: { variantValue = '' }, qtyPerDay }: ProductSubscription,
  { day, today, store, daySlots, product, customer, purchase }: DeliveryDay,
): DeliveryObstacle | undefined {
  if (customer?.active === false) return 'customer';
  if (purchase && isPaidByClaim(purchase)) return 'payment';
  // While the server was off, nobody could deliver.
  if (day < today || !acceptsOrders(store) || isDayClosed(daySlots)) return 'shop';
  if (!product) return 'deleted';
  const pack = variantValue || line.pack?.weight;
  const stock = pack ? findPack(product, pack)?.totalQuantity : product.productQty;
  return isOnSale(product) && canSupply(stock, product.stopWhenNoQty, qtyPerDay) ? undefined : 'product';
}
