import type { TimeSlot } from '../time/time-slot.ts';
import { parseIntSetting } from '../pricing/delivery-charge.ts';
import type { StoreAddress } from '../settings/store-settings.ts';
import { shopDay } from '../time/shop-day.ts';
import { deliveryDates, type DeliveryDates } from './delivery-dates.ts';
import type { DeliverySettings } from './delivery-settings.ts';

/**
 * On a day and in a slot that the shopper chooses; within hours; by the day that the order's price came with; by the
 * day that the shop promises for everything; or fetched at the store.
 */
export type DeliveryMethod = 'delivery' | 'instant' | 'estimated' | 'default_delivery' | 'pickup';

export interface DeliveryMethods {
  /** What the shopper can choose; the first is proposed. */
  ways: readonly DeliveryMethod[];
  dates: DeliveryDates;
  slots: readonly TimeSlot[];
  isScheduleMandatory: boolean;
  /** "30 mins" */
  instantTime: string;
  /** Of "estimated" and "default_delivery", of which there is never more than one. */
  expectedOn: Date | undefined;
  pickupCharges: number;
}

interface Situation {
  /** How long the order will take, as it was priced: "1:0:0". */
  estimatedTime?: string;
  storeAddress?: Partial<StoreAddress>;
  now: Date;
  timeZone: string;
}

export function getDeliveryMethods(
  settings: Partial<DeliverySettings>,
  { estimatedTime, storeAddress, now, timeZone }: Situation,
): DeliveryMethods {
  const { deliveryDays = [], timeSchedules = [], instantDelivery } = settings;
  const ordinary = settings.isStoreDelivery ?? { isActive: true, estimatedTime: '' };
  const hasSchedule = settings.isDeliverySchedule && ordinary.isActive && deliveryDays.length > 0;
  const dates =
    hasSchedule && timeSchedules.length > 0
      ? deliveryDates(settings, now, timeZone)
      : { days: [], firstHour: 0 };

  const isScheduled = dates.days.length > 0;
  const isInstant =
    !!estimatedTime && !!instantDelivery?.isActive && instantDelivery.time >= hoursIn(estimatedTime);
  const ways: readonly [DeliveryMethod, boolean][] = [
    ['delivery', isScheduled],
    ['instant', isInstant],
    ['estimated', !!estimatedTime && !isScheduled],
    ['default_delivery', ordinary.isActive && !estimatedTime && !isScheduled],
    ['pickup', !!settings.isStorePickup && !!storeAddress?.address],
  ];
  const promised = estimatedTime || ordinary.estimatedTime;
  return {
    ways: ways.filter(([, isOffered]) => isOffered).map(([way]) => way),
    dates,
    slots: timeSchedules,
    isScheduleMandatory: settings.isDeliveryScheduleMandatory ?? false,
    instantTime: isInstant ? inWords(instantDelivery.time) : '',
    expectedOn: promised
      ? shopDay(new Date(now.getTime() + hoursIn(promised) * 60 * 60_000), timeZone)
      : undefined,
    pickupCharges: parseIntSetting(settings.storePickupCharges) ?? 0,
  };
}

/** Of days, hours and minutes: 26.5 in "1:2:30". */
function hoursIn(duration: string): number {
  const [days = 0, hours = 0, minutes = 0] = duration.split(':').map(part => Number(part) || 0);
  return 24 * days + hours + minutes / 60;
}

const inWords = (hours: number) => (hours > 1 ? `${hours} hrs` : `${60 * hours} mins`);
