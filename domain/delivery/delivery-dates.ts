import { to24Hour } from '../time/day-time.ts';
import { toShopTime } from '../time/shop-clock.ts';
import { daysLater, shopDay, weekdayOf } from '../time/shop-day.ts';
import type { DeliverySettings } from './delivery-settings.ts';

export interface DeliveryDates {
  /** The soonest first. */
  days: readonly Date[];
  /** On the first of them, no slot may begin before this hour. */
  firstHour: number;
}

type Schedule = Pick<
  DeliverySettings,
  'deliveryDays' | 'maxDaysOfDelivery' | 'minHrs' | 'allowSameDayDelivery' | 'lastDeliveryTime'
>;

/** The days on which the shop brings what is ordered now. */
export function deliveryDates(settings: Partial<Schedule>, now: Date, timeZone: string): DeliveryDates {
  const { deliveryDays = [], maxDaysOfDelivery = 0, minHrs, allowSameDayDelivery } = settings;
  const today = shopDay(now, timeZone);
  const { time } = toShopTime(now, timeZone);
  const isTodayOpen =
    allowSameDayDelivery === true && time < (to24Hour(settings.lastDeliveryTime) ?? '24:00');

  const days = Array.from({ length: maxDaysOfDelivery }, (_, i) => daysLater(today, i + 1, timeZone));
  const offered = days.filter(day => deliveryDays.includes(weekdayOf(day, timeZone)));
  if (isTodayOpen) offered.unshift(today); // whatever its weekday

  const readyAt = Number.parseInt(time, 10) + (minHrs ?? 0);
  if (readyAt <= 24) return { days: offered, firstHour: isTodayOpen ? readyAt : 0 };
  // Time to get ready costs days on which the shop delivers, not days of the calendar.
  const daysToGetReady = Math.floor(readyAt / 24) - (isTodayOpen ? 0 : 1);
  return { days: offered.slice(daysToGetReady), firstHour: readyAt % 24 };
}
