import type { WithId } from '../cloud/values.ts';
import { readNumber } from '../pricing/read-number.ts';
import type { TimeSlot } from '../time/time-slot.ts';
import { createDayFormat } from '../time/shop-clock.ts';
import { to24Hour } from '../time/day-time.ts';
import type { DeliveryDates } from './delivery-dates.ts';
import type { DayOfSlots, ManagedSlot } from './delivery-settings.ts';

/** Returns the id of a day's slots document: "Mon Dec 21 2026". */
export const slotsDocumentId = (day: Date, timeZone: string): string =>
  formatSlotsDay(day, timeZone).replaceAll(',', '');

const formatSlotsDay = createDayFormat({
  weekday: 'short',
  month: 'short',
  day: '2-digit',
  year: 'numeric',
});

export const isSameSlot = (a: TimeSlot, b: Partial<TimeSlot>): boolean =>
  a.start === b.start && a.end === b.end;

/** Whether the slot can still be booked on this day. `managed` lists the days that have per-slot limits. */
export function isSlotOpen(
  slot: TimeSlot,
  day: Date,
  { days, firstHour }: DeliveryDates,
  managed: readonly WithId<DayOfSlots>[],
  timeZone: string,
): boolean {
  const isFirstDay = day.getTime() === days[0]?.getTime();
  if (isFirstDay && firstHour > Number.parseInt(to24Hour(slot.start) ?? '0', 10)) return false;
  const managedDay = managed.find(({ id }) => id === slotsDocumentId(day, timeZone));
  return !isSlotFull(slot, managedDay) && !isSlotClosed(slot, managedDay);
}

/** Whether other orders have filled a time. */
export const isSlotFull = (slot: TimeSlot, day: DayOfSlots | undefined): boolean =>
  findManaged(slot, day).some(managedSlot => !countFreePlaces(managedSlot));

/** How many more orders the slot takes. */
export const countFreePlaces = ({
  orderLimit,
  orderCreated,
}: Pick<ManagedSlot, 'orderLimit' | 'orderCreated'>): number =>
  Math.max(0, (readNumber(orderLimit) ?? 0) - (readNumber(orderCreated) ?? 0));

const findManaged = (slot: TimeSlot, day: DayOfSlots | undefined): readonly ManagedSlot[] =>
  (day?.slots ?? []).filter(managedSlot => isSameSlot(managedSlot, slot));

/** Whether staff have closed a time. One that the day does not list, and any time of the day, is closed with the whole day. */
export function isSlotClosed(slot: TimeSlot | undefined, day: DayOfSlots | undefined): boolean {
  const listed = slot ? findManaged(slot, day) : [];
  return listed.length ? listed.some(({ active }) => !active) : isDayClosed(day);
}

/** Whether staff have closed all times of a day. New delivery hours do not reopen it. */
export const isDayClosed = (day: DayOfSlots | undefined): boolean =>
  !!day?.slots.length && day.slots.every(({ active }) => !active);

/** Returns the managed days as they would be without an order that has taken this place. */
export const withoutPlace = (
  managed: readonly WithId<DayOfSlots>[],
  { date, ...place }: TimeSlot & { date: Date },
  timeZone: string,
): WithId<DayOfSlots>[] =>
  managed.map(day => ({
    ...day,
    slots: day.slots.map(slot =>
      isSameSlot(slot, place) && day.id === slotsDocumentId(date, timeZone)
        ? { ...slot, orderCreated: (readNumber(slot.orderCreated) ?? 0) - 1 }
        : slot,
    ),
  }));

/** Leaves out the days on which no slot can be booked, because staff have closed them or other orders have filled them. */
export function withOpenDays(
  dates: DeliveryDates,
  slots: readonly TimeSlot[],
  managed: readonly WithId<DayOfSlots>[],
  timeZone: string,
): DeliveryDates {
  // A service can have a schedule of days alone.
  if (!slots.length) return dates;
  const days = dates.days.filter(day => slots.some(slot => isSlotOpen(slot, day, dates, managed, timeZone)));
  return { days, firstHour: days[0] === dates.days[0] ? dates.firstHour : 0 };
}

/**
 * Returns a day's slots for editing: the stored ones that are still in the schedule, followed by a closed slot for each
 * other entry of the schedule.
 */
export const mergeSlots = (stored: readonly ManagedSlot[], schedule: readonly TimeSlot[]): ManagedSlot[] => [
  ...stored.filter(slot => schedule.some(entry => isSameSlot(entry, slot))),
  ...schedule
    .filter(entry => !stored.some(slot => isSameSlot(entry, slot)))
    .map(({ start, end }) => ({ start, end, active: false, orderLimit: 0, orderCreated: 0 })),
];
