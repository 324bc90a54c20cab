import { toShopTime } from '../time/shop-clock.ts';
import { weekdays } from '../time/weekdays.ts';
import type { SubscriptionPlan } from './subscription-plan.ts';

/*
 * Days are dates in the shop's time zone, such as "2026-12-21". They sort as strings.
 */

const CUTOFF_TIME = '20:00';
const DAY_MS = 24 * 60 * 60_000;

const dayAfter = (day: string) => new Date(Date.parse(day) + DAY_MS).toISOString().slice(0, 10);

/** A subscription starts tomorrow if it is bought before the cutoff, and a day later otherwise. */
export const isBeforeCutoff = (at: Date, timeZone: string): boolean =>
  toShopTime(at, timeZone).time < CUTOFF_TIME;

function isDeliveryDay({ type, deliveryDays, deliveryDates }: SubscriptionPlan, day: string): boolean {
  if (type === 'weekly') return deliveryDays.includes(weekdays[new Date(day).getUTCDay()]!);
  return type === 'daily' || deliveryDates.includes(day.slice(-2));
}

/** The plan's first delivery day after `day`. A month that lacks a chosen date is skipped for that date. */
export function nextDeliveryDay(plan: SubscriptionPlan, day: string): string {
  let next = dayAfter(day);
  while (!isDeliveryDay(plan, next)) next = dayAfter(next);
  return next;
}

/** Returns the day of every delivery of a valid plan that is bought at `at`. */
export function scheduleDeliveries(plan: SubscriptionPlan, at: Date, timeZone: string): string[] {
  const today = toShopTime(at, timeZone).day;
  let day = isBeforeCutoff(at, timeZone) ? today : dayAfter(today);
  return Array.from(
    { length: plan.totalDeliveries / plan.qtyPerDay },
    () => (day = nextDeliveryDay(plan, day)),
  );
}
