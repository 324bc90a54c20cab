import { getProductPath } from '../cart/product-path.ts';
import type { DayOfSlots } from '../delivery/delivery-settings.ts';
import { parseInstantTime } from '../delivery/delivery-methods.ts';
import { isSlotClosed, isSlotFull } from '../delivery/delivery-slots.ts';
import { sum } from '../pricing/line-amounts.ts';
import { findPack } from '../product/find-pack.ts';
import { isOnSale } from '../product/listing.ts';
import type { Product } from '../product/product.ts';
import { canSupply, stockOf } from '../product/stock.ts';
import { awaitsPurchasePayment } from '../subscription/prepaid-delivery.ts';
import { endOfSlot } from '../time/end-of-slot.ts';
import { parseLongDate } from '../time/shop-day.ts';
import { isShortOfVendorItems } from '../vendor/vendor-order.ts';
import { isStorePickup } from './destination.ts';
import { isReleasedByFailedPayment } from './failed-payment.ts';
import { goodsToDeliver } from './goods-to-deliver.ts';
import { isBillable, orderBalance } from './order-balance.ts';
import type { OrderLine } from './order-line.ts';
import { awaitsDispatch, isOpenOrder, undispatchedStatuses } from './order-status.ts';
import type { DeliveryPromise, Order } from './order.ts';

/** "passed": a planned time is over. "closed": staff have closed it since, or others have taken it after a failed payment. */
export type TimeObstacle = 'passed' | 'closed';

/**
 * What stands in the way of an order as it is now: the checkout asked whether the shop can supply the items, when, and whether
 * the money is agreed, and any of the three can change later. What happens by itself, such as a subscription's next order or
 * the choice of an agent, waits until nothing is left here. For staff it is a mark: they can send out the order all the same.
 */
export interface OrderObstacles {
  /**
   * "vendor": a vendor will not supply all items, and staff decide what to do about it. "vendorInactive": staff have switched
   * off a vendor who still had to supply items. "sold": others bought the items after the payment had failed. "withdrawn": the
   * shop does not sell them at the moment. "deleted": it never will again.
   */
  supply?: 'vendor' | 'vendorInactive' | 'sold' | 'withdrawn' | 'deleted';
  time?: TimeObstacle;
  /** "unpaid": the customer has neither paid nor chosen cash. "claimed": only the customer says that the order is paid. */
  money?: 'unpaid' | 'claimed';
}

/** What the answers depend on besides the order. */
export interface ShopNow {
  now: Date;
  timeZone: string;
  /** The slots of the order's delivery day, if staff have configured them. */
  daySlots?: DayOfSlots | undefined;
  /** The products of an order that has not reserved them yet. The shop is bound to what it has reserved. */
  findProduct?: (line: OrderLine) => Product | undefined;
  /** Whether a vendor still serves the shop. Only staff are shown this, and nothing waits for it. */
  isVendorActive?: (vendorId: string) => boolean;
}

export function findOrderObstacles(order: Order, shop: ShopNow): OrderObstacles {
  const supply = findSupplyObstacle(order, shop);
  const time = findTimeObstacle(order, shop);
  const money = findMoneyObstacle(order);
  return { ...(supply && { supply }), ...(time && { time }), ...(money && { money }) };
}

/**
 * Whether the order waits. What a vendor lacks is taken out of it, and the rest goes on. An order that is late already must not
 * become later.
 */
export function hasObstacles(order: Order, shop: ShopNow): boolean {
  const { supply, time, money } = findOrderObstacles(order, shop);
  return (supply !== undefined && supply !== 'vendor') || time === 'closed' || money !== undefined;
}

function findSupplyObstacle(
  order: Order,
  { findProduct, isVendorActive }: ShopNow,
): OrderObstacles['supply'] {
  if (isShortOfVendorItems(order)) return 'vendor';
  const isMissing = ({ vendorId }: OrderLine) => !!vendorId && isVendorActive?.(vendorId) === false;
  if (goodsToDeliver(order, 'vendor').some(isMissing)) return 'vendorInactive';
  if (lacksSoldItems(order)) return 'sold';
  if (!findProduct) return undefined;
  // What is missing already does not count.
  const goods = goodsToDeliver(order, 'shop');
  if (goods.some(line => !findProduct(line))) return 'deleted';
  const isOffered = goods.every(line => {
    const product = findProduct(line);
    if (!isOnSale(product)) return false;
    const pack = line.pack && findPack(product, line.pack.weight);
    return canSupply(stockOf(product, pack), product.stopWhenNoQty, line.quantity);
  });
  return isOffered ? undefined : 'withdrawn';
}

/** Whether a pending order still needs items that others have bought. It is confirmed only with all that it needs. */
function lacksSoldItems(order: Order): boolean {
  const { soldOut = [], stock: reserved = [] } = order.ledger ?? {};
  if (order.status !== 'Pending' || !soldOut.length) return false;
  const goods = goodsToDeliver(order, 'shop');
  return soldOut.some(({ product, pack }) => {
    const isSame = (line: OrderLine) =>
      getProductPath(line) === product && (line.pack?.weight ?? '') === pack;
    const held = reserved.find(item => item.product === product && item.pack === pack)?.units ?? 0;
    return sum(goods.filter(isSame).map(({ quantity }) => quantity)) > held;
  });
}

/** Only goods that are still in the shop have a time to keep. */
const findTimeObstacle = (order: Order, shop: ShopNow): TimeObstacle | undefined =>
  goodsToDeliver(order, 'shop').length ? findBrokenPromise(order, shop) : undefined;

/** Whether something was agreed about the delivery. */
export const hasPromise = ({
  scheduledDate,
  estimatedDeliveryTime,
  instantDelivery,
  deliveryOption,
}: DeliveryPromise & Pick<Order, 'deliveryOption'>): boolean =>
  Boolean(deliveryOption || scheduledDate || estimatedDeliveryTime || instantDelivery?.selected);

/** Why an open order no longer arrives at the promised time. Once the goods have left, only the clock counts. */
export function findBrokenPromise(
  order: Order,
  { now, timeZone, daySlots }: ShopNow,
): TimeObstacle | undefined {
  if (!isOpenOrder(order)) return undefined;
  const until = promisedUntil(order, timeZone);
  if (until && until <= now) return 'passed';
  const { scheduledDate, scheduledTime, status } = order;
  if (!scheduledDate || !undispatchedStatuses.includes(status)) return undefined;
  const isTaken = isReleasedByFailedPayment(order) && !!scheduledTime && isSlotFull(scheduledTime, daySlots);
  return isTaken || isSlotClosed(scheduledTime || undefined, daySlots) ? 'closed' : undefined;
}

/** The end of the time that the customer was promised, or undefined if there was no promise. */
function promisedUntil(
  { scheduledDate, scheduledTime, instantDelivery, estimatedDeliveryTime, createdAt, storePickupObj }: Order,
  timeZone: string,
): Date | undefined {
  if (scheduledDate) return endOfSlot(new Date(scheduledDate), scheduledTime || undefined, timeZone);
  if (isStorePickup({ storePickupObj })) return undefined;
  const instantTime = instantDelivery?.selected && parseInstantTime(instantDelivery.time ?? '');
  if (instantTime) {
    const minutes = instantTime.amount * (instantTime.unit === 'hour' ? 60 : 1);
    return new Date(createdAt.getTime() + minutes * 60_000);
  }
  const day = estimatedDeliveryTime && parseLongDate(estimatedDeliveryTime, createdAt, timeZone);
  return day ? endOfSlot(day, undefined, timeZone) : undefined;
}

/** An order that awaits the shop's confirmation or a payment is not agreed yet, and one that was sent out needs no answer. */
function findMoneyObstacle(order: Order): OrderObstacles['money'] {
  if (!awaitsDispatch(order)) return undefined;
  if (awaitsPurchasePayment(order) && order.payment.mode !== 'cash') return 'unpaid';
  if (isBillable(order) || orderBalance(order).due === 0) return undefined;
  return order.claim ? 'claimed' : 'unpaid';
}
