import type { AppointmentPlan, AppointmentSlot } from '../product/product.ts';
import { to24Hour } from '../time/day-time.ts';
import { toShopTime } from '../time/shop-clock.ts';
import type { TimeSlot } from '../time/time-slot.ts';
import { weekdays } from '../time/weekdays.ts';
import type { Appointment } from './appointment.ts';

const MAX_BOOKABLE_DAYS = 366;
const DAY_MS = 24 * 60 * 60_000;

interface BookableDay {
  /** "2026-12-21" */
  isoDate: string;
  /** As bookings store it: "21-12-2026". */
  date: string;
  /** "Monday" */
  day: string;
  slots: readonly BookableSlot[];
}

interface BookableSlot extends AppointmentSlot {
  /** Only a slot of today can have begun. */
  hasBegun: boolean;
}

/** Returns the days with slots among the plan's next `maxDays` days, starting with today in the shop's time zone. */
export function bookableDays(
  { maxDays, schedules }: AppointmentPlan,
  now: Date,
  timeZone: string,
): BookableDay[] {
  const clock = toShopTime(now, timeZone);
  const today = Date.parse(clock.day);
  const length = Math.min(maxDays, MAX_BOOKABLE_DAYS);
  return Array.from({ length }, (_, index) => new Date(today + index * DAY_MS)).flatMap(midnight => {
    const day = weekdays[midnight.getUTCDay()]!;
    const { active, schedule } = schedules.find(entry => entry.day === day) ?? {};
    const isoDate = midnight.toISOString().slice(0, 10);
    const date = reverseDate(isoDate);
    // An import can leave null for a closed day.
    const slots = (schedule ?? []).map(slot => ({
      ...slot,
      // False for a time that is not written like "02:30 PM".
      hasBegun: isoDate === clock.day && (to24Hour(slot.start) ?? '24:00') <= clock.time,
    }));
    return active && slots.length ? [{ isoDate, date, day, slots }] : [];
  });
}

const reverseDate = (date: string): string => date.split('-').reverse().join('-');

/** Turns the date of a booking into "2026-12-21", which can be compared. */
export const toIsoDate = reverseDate;

/** Returns the day of a booking as midnight in the device's time zone, for display. */
export const bookedDay = ({ date }: Pick<Appointment['schedule'], 'date'>): Date =>
  new Date(`${reverseDate(date)}T00:00`);

export const isOpenSlot = ({ slotLimit, hasBegun }: BookableSlot): boolean => !!slotLimit && !hasBegun;

/** Returns the day's slot with these times, unless it is closed or has begun. */
export const findOpenSlot = ({ slots }: BookableDay, { start, end }: TimeSlot): BookableSlot | undefined =>
  slots.find(slot => slot.start === start && slot.end === end && isOpenSlot(slot));
