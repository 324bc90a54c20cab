import type { WithId } from '../cloud/values.ts';
import { scheduledDates, type DeliveryDates } from '../delivery/delivery-dates.ts';
import { canReschedule, getDeliveryMethods } from '../delivery/delivery-methods.ts';
import type { DayOfSlots, DeliverySettings } from '../delivery/delivery-settings.ts';
import { withOpenDays, withoutPlace } from '../delivery/delivery-slots.ts';
import { deliveryTerms } from '../pricing/delivery-charge.ts';
import { formatLongDate } from '../time/shop-day.ts';
import type { TimeSlot } from '../time/time-slot.ts';
import type { DeliveryPromise, Order } from './order.ts';

interface ShopTimes {
  /** The settings of the order's delivery option. */
  delivery: Partial<DeliverySettings>;
  managedDays: readonly WithId<DayOfSlots>[];
  now: Date;
  timeZone: string;
}

/** What happens to the delivery time of a stored order when its customer pays. It is kept unless they choose another. */
interface NewDeliveryTime {
  /** The times to choose from. The one that the order has booked counts as free. */
  dates: DeliveryDates;
  slots: readonly TimeSlot[];
  managedDays: readonly WithId<DayOfSlots>[];
  /** What replaces a broken promise. Set if there is no time to choose. */
  renewed?: DeliveryPromise | undefined;
}

/** Returns undefined if the order has no delivery time to change. */
export function findNewDeliveryTime(order: Order, shop: ShopTimes): NewDeliveryTime | undefined {
  if (!canReschedule(order)) return undefined;
  const { delivery, now, timeZone } = shop;
  const place = order.ledger?.slot;
  const managedDays = place ? withoutPlace(shop.managedDays, place, timeZone) : shop.managedDays;
  const slots = delivery.timeSchedules ?? [];
  const dates = withOpenDays(scheduledDates(delivery, now, timeZone), slots, managedDays, timeZone);
  const renewed = dates.days.length ? undefined : renewPromise(order, shop);
  return { dates, slots, managedDays, renewed };
}

/** The day on which the shop would deliver a new order, if it names one. */
function renewPromise({ address, products }: Order, { delivery, now, timeZone }: ShopTimes): DeliveryPromise {
  const { estimatedTime } = deliveryTerms(delivery, address.pincode, products);
  const { methods, expectedOn } = getDeliveryMethods(delivery, { estimatedTime, now, timeZone });
  const isEstimated = methods.includes('estimated') || methods.includes('default_delivery');
  return {
    scheduledDate: '',
    scheduledTime: '',
    instantDelivery: { selected: false },
    estimatedDeliveryTime: isEstimated && expectedOn ? formatLongDate(expectedOn, timeZone) : '',
  };
}
