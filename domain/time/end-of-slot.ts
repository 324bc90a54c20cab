import { to24Hour } from './day-time.ts';
import { fromShopTime, toShopTime } from './shop-clock.ts';
import { addDays } from './shop-day.ts';
import type { TimeSlot } from './time-slot.ts';

/** Returns when a slot on a day ends, which can be after midnight. Without a slot, that is the end of the day. */
export function endOfSlot(day: Date, slot: TimeSlot | undefined, timeZone: string): Date {
  const end = to24Hour(slot?.end);
  const isNextDay = !end || end <= (to24Hour(slot?.start) ?? '00:00');
  const lastDay = isNextDay ? addDays(day, 1, timeZone) : day;
  return fromShopTime(toShopTime(lastDay, timeZone).day, end ?? '00:00', timeZone);
}
