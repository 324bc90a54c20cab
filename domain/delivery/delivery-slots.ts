import type { WithId } from '../cloud/values.ts';
import type { TimeSlot } from '../time/time-slot.ts';
import { to24Hour } from '../time/day-time.ts';
import type { DeliveryDates } from './delivery-dates.ts';
import type { DayOfSlots } from './delivery-settings.ts';

/** What the record of a day's slots is called: "Mon Dec 21 2026". */
export const slotsIdOf = (day: Date, timeZone: string): string =>
  day
    .toLocaleDateString('en-US', {
      weekday: 'short',
      month: 'short',
      day: '2-digit',
      year: 'numeric',
      timeZone,
    })
    .replaceAll(',', '');

export const isSameSlot = (one: TimeSlot, other: Partial<TimeSlot>): boolean =>
  one.start === other.start && one.end === other.end;

/** Whether somebody can still choose the slot on this day; `managed` are the days whose slots the shop has settled. */
export function isSlotOpen(
  slot: TimeSlot,
  day: Date,
  { days, firstHour }: DeliveryDates,
  managed: readonly WithId<DayOfSlots>[],
  timeZone: string,
): boolean {
  const isFirstDay = day.getTime() === days[0]?.getTime();
  if (isFirstDay && firstHour > Number.parseInt(to24Hour(slot.start) ?? '0', 10)) return false;
  const settled = managed.find(({ id }) => id === slotsIdOf(day, timeZone))?.slots ?? [];
  return settled
    .filter(known => isSameSlot(known, slot))
    .every(({ active, orderLimit, orderCreated }) => active && orderCreated < orderLimit);
}
