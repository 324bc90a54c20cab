import { to24Hour } from '../time/day-time.ts';
import { toShopTime } from '../time/shop-clock.ts';
import { addDays, shopDay, weekdayName } from '../time/shop-day.ts';
import { hasStandardDelivery } from './delivers-to.ts';
import type { DeliverySettings } from './delivery-settings.ts';

export interface DeliveryDates {
  /** In ascending order. */
  days: readonly Date[];
  /** The earliest hour at which a slot can start on the first day. */
  firstHour: number;
}

type Schedule = Pick<
  DeliverySettings,
  'deliveryDays' | 'maxDaysOfDelivery' | 'minHrs' | 'allowSameDayDelivery' | 'lastDeliveryTime'
>;

const noDates: DeliveryDates = { days: [], firstHour: 0 };

/** Returns the days that a customer can choose from: none unless the shop has a complete delivery schedule. */
export function scheduledDates(
  settings: Partial<DeliverySettings>,
  now: Date,
  timeZone: string,
): DeliveryDates {
  const { isDeliverySchedule, deliveryDays, timeSchedules } = settings;
  const hasSchedule = isDeliverySchedule && deliveryDays?.length && timeSchedules?.length;
  return hasSchedule && hasStandardDelivery(settings) ? deliveryDates(settings, now, timeZone) : noDates;
}

/** Returns the available delivery days for an order placed now. */
export function deliveryDates(settings: Partial<Schedule>, now: Date, timeZone: string): DeliveryDates {
  const { deliveryDays = [], maxDaysOfDelivery = 0, minHrs, allowSameDayDelivery } = settings;
  const today = shopDay(now, timeZone);
  const { time } = toShopTime(now, timeZone);
  const isDeliveryDay = (day: Date) => deliveryDays.includes(weekdayName(day, timeZone));
  const isTodayOpen =
    allowSameDayDelivery === true &&
    isDeliveryDay(today) &&
    time < (to24Hour(settings.lastDeliveryTime) ?? '24:00');

  const days = Array.from({ length: maxDaysOfDelivery }, (_, i) => addDays(today, i + 1, timeZone));
  const offered = days.filter(isDeliveryDay);
  if (isTodayOpen) offered.unshift(today);

  const readyAt = Number.parseInt(time, 10) + (minHrs ?? 0);
  if (readyAt <= 24) return { days: offered, firstHour: isTodayOpen ? readyAt : 0 };
  // Preparation time is counted in delivery days, not calendar days.
  const daysToGetReady = Math.floor(readyAt / 24) - (isTodayOpen ? 0 : 1);
  return { days: offered.slice(daysToGetReady), firstHour: readyAt % 24 };
}
