import { toShopTime, fromShopTime } from './shop-clock.ts';

/*
 * A calendar day is stored as noon in the shop's time zone, so devices in most time zones show the same date.
 */

export const shopDay = (at: Date, timeZone: string): Date =>
  fromShopTime(toShopTime(at, timeZone).day, '12:00', timeZone);

export function addDays(day: Date, days: number, timeZone: string): Date {
  const midnight = Date.parse(`${toShopTime(day, timeZone).day}T00:00Z`);
  const later = new Date(midnight + days * 24 * 60 * 60_000);
  return fromShopTime(later.toISOString().slice(0, 10), '12:00', timeZone);
}

/** The English weekday name, as used in the settings: "Monday". */
export const weekdayName = (day: Date, timeZone: string) =>
  day.toLocaleDateString('en-US', { weekday: 'long', timeZone });

/** Formats a day as orders store it: "Monday, December 21". */
export const formatLongDate = (day: Date, timeZone: string) =>
  day.toLocaleDateString('en-US', { weekday: 'long', month: 'long', day: '2-digit', timeZone });
