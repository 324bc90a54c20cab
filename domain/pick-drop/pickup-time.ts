import { to24Hour } from '../time/day-time.ts';
import { fromShopTime, toShopTime } from '../time/shop-clock.ts';
import type { PickDropOrder } from './pick-drop-order.ts';

/** The picker starts at the current time, and filling in the form takes a while. */
export const PICKUP_GRACE_MS = 30 * 60_000;
/** A pickup is written in the time of the customer's device, which can be half a day behind the shop's. */
const MAX_CLOCK_DIFFERENCE_MS = 12 * 60 * 60_000;

const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** Reads the display texts of a pickup, "Sat, Dec 19, 2026" and "07:30 PM". Returns undefined for any other format. */
export function parsePickupTime(
  { date, time }: Pick<PickDropOrder['pickup'], 'date' | 'time'>,
  timeZone: string,
): Date | undefined {
  const [, monthName = '', day = '', year = ''] = /^[A-Z][a-z]{2}, (\w{3}) (\d\d), (\d{4})$/.exec(date) ?? [];
  const [month, clock] = [months.indexOf(monthName) + 1, to24Hour(time)];
  if (!month || !clock) return undefined;
  const at = fromShopTime(`${year}-${String(month).padStart(2, '0')}-${day}`, clock, timeZone);
  return Number.isNaN(at.getTime()) ? undefined : at;
}

/**
 * The time at which the picker starts, in the device's time zone. The current time would have passed before the form is
 * complete. It stays on the day of `now`, which is the suggested date.
 */
export function suggestPickupTime(now: Date): Date {
  const endOfDay = new Date(now).setHours(23, 59);
  return new Date(Math.min(now.getTime() + PICKUP_GRACE_MS, endOfDay));
}

/** Whether a pickup has passed in every time zone that a customer of this shop can be in. */
export const hasPickupPassed = (pickupAt: Date, now: Date): boolean =>
  now.getTime() - pickupAt.getTime() > PICKUP_GRACE_MS + MAX_CLOCK_DIFFERENCE_MS;

/** Whether nobody has fetched a parcel at its pickup time, which agents read in the shop's time zone. */
export function isPickupLate(
  {
    status,
    pickup,
  }: Pick<PickDropOrder, 'status'> & { pickup: Pick<PickDropOrder['pickup'], 'date' | 'time'> },
  now: Date,
  timeZone: string,
): boolean {
  const pickupAt = status === 'pending' ? parsePickupTime(pickup, timeZone) : undefined;
  return !!pickupAt && now.getTime() - pickupAt.getTime() > PICKUP_GRACE_MS;
}

/** Whether the day of the pickup is over, so that only staff can know what has become of the parcel. */
export function isPickupDayOver(
  pickup: Pick<PickDropOrder['pickup'], 'date' | 'time'>,
  now: Date,
  timeZone: string,
): boolean {
  const pickupAt = parsePickupTime(pickup, timeZone);
  return !!pickupAt && toShopTime(pickupAt, timeZone).day < toShopTime(now, timeZone).day;
}

/** Whether staff have to see to a parcel: no agent can take it, or it was not fetched in time or delivered on its day. */
export const awaitsStaff = (job: PickDropOrder, now: Date, timeZone: string): boolean =>
  (job.status === 'pending' && !job.delivery.agentId) ||
  isPickupLate(job, now, timeZone) ||
  (job.status === 'picked' && isPickupDayOver(job.pickup, now, timeZone));
