import type { AppointmentPlan, AppointmentSlot } from '../product/product.ts';
import { toShopTime } from '../time/shop-clock.ts';
import type { TimeSlot } from '../time/time-slot.ts';

const MAX_BOOKABLE_DAYS = 366;
const DAY_MS = 24 * 60 * 60_000;
const WEEKDAYS = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

export interface BookableDay {
  /** "2026-12-21" */
  isoDate: string;
  /** As bookings store it: "21-12-2026". */
  date: string;
  /** "Monday" */
  day: string;
  slots: readonly AppointmentSlot[];
}

/** Returns the days with slots among the plan's next `maxDays` days, starting with today in the shop's time zone. */
export function bookableDays(
  { maxDays, schedules }: AppointmentPlan,
  now: Date,
  timeZone: string,
): BookableDay[] {
  const today = Date.parse(toShopTime(now, timeZone).day);
  const length = Math.min(maxDays, MAX_BOOKABLE_DAYS);
  return Array.from({ length }, (_, index) => new Date(today + index * DAY_MS)).flatMap(midnight => {
    const day = WEEKDAYS[midnight.getUTCDay()]!;
    const { active, schedule: slots = [] } = schedules.find(entry => entry.day === day) ?? {};
    const isoDate = midnight.toISOString().slice(0, 10);
    const date = isoDate.split('-').reverse().join('-');
    return active && slots.length ? [{ isoDate, date, day, slots }] : [];
  });
}

/** Returns the day's slot with these times, unless it is closed. */
export const findOpenSlot = ({ slots }: BookableDay, { start, end }: TimeSlot): AppointmentSlot | undefined =>
  slots.find(slot => slot.start === start && slot.end === end && slot.slotLimit);
