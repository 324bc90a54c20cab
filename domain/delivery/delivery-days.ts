import { to24Hour } from '../time/day-time.ts';
import { endOfSlot } from '../time/end-of-slot.ts';
import { fromShopTime, toShopTime } from '../time/shop-clock.ts';
import { addDays, weekdayName } from '../time/shop-day.ts';
import type { TimeSlot } from '../time/time-slot.ts';
import { sortWeekdays, weekdays } from '../time/weekdays.ts';
import type { DeliverySettings } from './delivery-settings.ts';

/** The English names of the weekdays on which the shop delivers: every day, unless its schedule names some. */
export function deliveryWeekdays({
  isDeliverySchedule,
  deliveryDays = [],
}: Partial<DeliverySettings>): readonly string[] {
  const chosen = isDeliverySchedule === false ? [] : sortWeekdays(deliveryDays);
  return chosen.length ? chosen : weekdays;
}

/**
 * Whether the shop delivers at this moment: on one of its days, from the start of the first delivery time to the end of the last
 * one, which can be after midnight. These hours also hold while customers cannot choose a time, because the schedule is switched
 * off. Without delivery times, the shop delivers all day.
 */
export function isDeliveringAt(at: Date, settings: Partial<DeliverySettings>, timeZone: string): boolean {
  const slots = settings.timeSchedules?.length ? settings.timeSchedules : [undefined];
  return [at, addDays(at, -1, timeZone)].some(
    day =>
      deliveryWeekdays(settings).includes(weekdayName(day, timeZone)) &&
      slots.some(slot => startOfSlot(day, slot, timeZone) <= at) &&
      slots.some(slot => endOfSlot(day, slot, timeZone) > at),
  );
}

const startOfSlot = (day: Date, slot: TimeSlot | undefined, timeZone: string): Date =>
  fromShopTime(toShopTime(day, timeZone).day, to24Hour(slot?.start) ?? '00:00', timeZone);
