import type { CartItem } from '../cart/cart-item.ts';
import type { WithId } from '../cloud/values.ts';
import { isStorePickup } from '../order/destination.ts';
import type { Order } from '../order/order.ts';
import { undispatchedStatuses } from '../order/order-status.ts';
import type { TimeSlot } from '../time/time-slot.ts';
import { parseAmountSetting } from '../pricing/delivery-charge.ts';
import type { StoreAddress } from '../settings/store-settings.ts';
import { shopDay } from '../time/shop-day.ts';
import { hasInstantDelivery, hasStandardDelivery, makesDeliveries } from './delivers-to.ts';
import { scheduledDates, type DeliveryDates } from './delivery-dates.ts';
import { isDeliveringAt } from './delivery-days.ts';
import type { DayOfSlots, DeliverySettings } from './delivery-settings.ts';
import { isDayClosed, slotsDocumentId, withOpenDays } from './delivery-slots.ts';
import { parseDurationHours } from './duration.ts';

/**
 * - delivery: on a day and in a slot that the customer chooses
 * - instant: within hours
 * - estimated: by the date estimated in the order's quote
 * - default_delivery: by the shop's standard delivery time
 * - pickup: collected at the store
 */
export type DeliveryMethod = 'delivery' | 'instant' | 'estimated' | 'default_delivery' | 'pickup';

export interface DeliveryMethods {
  /** The methods that the customer can choose. The first is the default. */
  methods: readonly DeliveryMethod[];
  dates: DeliveryDates;
  slots: readonly TimeSlot[];
  isScheduleMandatory: boolean;
  /** "30 mins" */
  instantTime: string;
  /** The expected day for "estimated" or "default_delivery". At most one of the two is offered. */
  expectedOn: Date | undefined;
  pickupCharges: number;
}

interface DeliveryContext {
  /** The delivery time from the quote, as days:hours:minutes, e.g. "1:0:0". */
  estimatedTime?: string;
  storeAddress?: Partial<StoreAddress>;
  /** The days for which staff have changed the times. A day on which no time can be chosen is not offered. */
  managedDays?: readonly WithId<DayOfSlots>[];
  now: Date;
  timeZone: string;
}

/**
 * Returns the ways in which an order can reach its customer: none if the shop neither delivers nor has a store to collect it
 * from.
 */
export function getDeliveryMethods(
  settings: Partial<DeliverySettings>,
  { estimatedTime, storeAddress, managedDays = [], now, timeZone }: DeliveryContext,
): DeliveryMethods {
  const { timeSchedules = [], instantDelivery } = settings;
  const delivers = makesDeliveries(settings);
  const scheduled = scheduledDates(settings, now, timeZone);
  const dates = withOpenDays(scheduled, timeSchedules, managedDays, timeZone);

  const isScheduled = scheduled.days.length > 0;
  /** Staff agree the time with the customer, because they have closed all that could be chosen. */
  const isClosed = isScheduled && !dates.days.length;
  const today = managedDays.find(({ id }) => id === slotsDocumentId(now, timeZone));
  const isInstant =
    delivers &&
    hasInstantDelivery(settings, estimatedTime) &&
    !isDayClosed(today) &&
    isDeliveringAt(now, settings, timeZone); // last, because times in another time zone take long to calculate
  const candidates: readonly [DeliveryMethod, boolean][] = [
    ['delivery', isScheduled && !isClosed],
    ['instant', isInstant],
    ['estimated', delivers && !!estimatedTime && !isScheduled],
    ['default_delivery', isClosed || (hasStandardDelivery(settings) && !estimatedTime && !isScheduled)],
    ['pickup', !!settings.isStorePickup && !!storeAddress?.address],
  ];
  const deliveryTime = estimatedTime || settings.isStoreDelivery?.estimatedTime;
  return {
    methods: candidates.filter(([, isOffered]) => isOffered).map(([method]) => method),
    dates,
    slots: timeSchedules,
    isScheduleMandatory: settings.isDeliveryScheduleMandatory ?? false,
    instantTime: isInstant && instantDelivery ? formatHours(instantDelivery.time) : '',
    expectedOn:
      deliveryTime && !isClosed
        ? shopDay(new Date(now.getTime() + parseDurationHours(deliveryTime) * 60 * 60_000), timeZone)
        : undefined,
    pickupCharges: parseAmountSetting(settings.storePickupCharges) ?? 0,
  };
}

/** A membership is not delivered, and a subscription has its own schedule. */
export const needsDeliveryTime = (lines: readonly Pick<CartItem, 'orderType'>[]): boolean =>
  lines.some(({ orderType }) => orderType !== 'subscription' && orderType !== 'membership');

/** Whether the customer can still move the delivery to another time, which the payment page offers. */
export const canReschedule = (order: Pick<Order, 'status' | 'storePickupObj' | 'products'>): boolean =>
  undispatchedStatuses.includes(order.status) && !isStorePickup(order) && needsDeliveryTime(order.products);

const formatHours = (hours: number) => (hours > 1 ? `${hours} hrs` : `${60 * hours} mins`);

/** Reads what `formatHours` has written in an order, such as "2 hrs" or "30 mins". */
export function parseInstantTime(text: string): { amount: number; unit: 'hour' | 'minute' } | undefined {
  const [, amount, unit] = /^([\d.]+) (hrs|mins)$/.exec(text) ?? [];
  return amount ? { amount: Number(amount), unit: unit === 'hrs' ? 'hour' : 'minute' } : undefined;
}
