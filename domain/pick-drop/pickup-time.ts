import { to24Hour } from '../time/day-time.ts';
import { fromShopTime } from '../time/shop-clock.ts';
import type { PickDropOrder } from './pick-drop-order.ts';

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
