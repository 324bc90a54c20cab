import { toShopTime, fromShopTime } from './shop-clock.ts';

/*
 * A day of the shop's calendar is kept as its noon there: then phones in most of the world show the same date.
 */

export const shopDay = (at: Date, timeZone: string): Date =>
  fromShopTime(toShopTime(at, timeZone).day, '12:00', timeZone);

export function daysLater(day: Date, days: number, timeZone: string): Date {
  const midnight = Date.parse(`${toShopTime(day, timeZone).day}T00:00Z`);
  const later = new Date(midnight + days * 24 * 60 * 60_000);
  return fromShopTime(later.toISOString().slice(0, 10), '12:00', timeZone);
}

/** "Monday", as the shop's settings call it. */
export const weekdayOf = (day: Date, timeZone: string) =>
  day.toLocaleDateString('en-US', { weekday: 'long', timeZone });

/** "Monday, December 21", as orders keep it. */
export const formatLongDate = (day: Date, timeZone: string) =>
  day.toLocaleDateString('en-US', { weekday: 'long', month: 'long', day: '2-digit', timeZone });
