import { createDayFormat, toShopTime, fromShopTime } from './shop-clock.ts';

/*
 * A calendar day is stored as noon in the shop's time zone. Screens show it with `shopDate`, because on a device half a
 * world away that moment belongs to another day.
 */

export const shopDay = (at: Date, timeZone: string): Date =>
  fromShopTime(toShopTime(at, timeZone).day, '12:00', timeZone);

/** Returns noon of the same calendar day in the device's time zone, for display. */
export const deviceDay = (at: Date, timeZone: string): Date =>
  new Date(`${toShopTime(at, timeZone).day}T12:00`);

export function addDays(day: Date, days: number, timeZone: string): Date {
  const midnight = Date.parse(`${toShopTime(day, timeZone).day}T00:00Z`);
  const later = new Date(midnight + days * 24 * 60 * 60_000);
  return fromShopTime(later.toISOString().slice(0, 10), '12:00', timeZone);
}

/** The English weekday name, as used in the settings: "Monday". */
export const weekdayName = createDayFormat({ weekday: 'long' });

/** Formats a day as orders store it: "Monday, December 21". */
export const formatLongDate = createDayFormat({ weekday: 'long', month: 'long', day: '2-digit' });

/** Returns the day that `formatLongDate` has written within a year after `from`, or undefined for any other text. */
export function parseLongDate(text: string, from: Date, timeZone: string): Date | undefined {
  for (let days = 0; days <= 366; days++) {
    const day = addDays(from, days, timeZone);
    if (formatLongDate(day, timeZone) === text) return day;
  }
  return undefined;
}
