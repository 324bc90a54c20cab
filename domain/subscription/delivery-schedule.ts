import { deliveryWeekdays } from '../delivery/delivery-days.ts';
import type { DeliverySettings } from '../delivery/delivery-settings.ts';
import { endOfSlot } from '../time/end-of-slot.ts';
import { fromShopTime, toShopTime } from '../time/shop-clock.ts';
import { weekdays } from '../time/weekdays.ts';
import type { SubscriptionPlan } from './subscription-plan.ts';
import { getNextDate, type Progress } from './subscription-progress.ts';

/*
 * Days are dates in the shop's time zone, such as "2026-12-21". They sort as strings.
 */

const CUTOFF_TIME = '20:00';
const DAY_MS = 24 * 60 * 60_000;

const dayAfter = (day: string) => new Date(Date.parse(day) + DAY_MS).toISOString().slice(0, 10);

/** A subscription starts tomorrow if it is bought before the cutoff, and a day later otherwise. */
export const isBeforeCutoff = (at: Date, timeZone: string): boolean =>
  toShopTime(at, timeZone).time < CUTOFF_TIME;

/** When it is too late for the delivery of a day: at the end of its slot, or at the cutoff if it has none. */
export const endOfDelivery = (
  { deliverySlot: { start, end } = {} }: Pick<SubscriptionPlan, 'deliverySlot'>,
  day: string,
  timeZone: string,
): Date =>
  start && end
    ? endOfSlot(fromShopTime(day, '12:00', timeZone), { start, end }, timeZone)
    : fromShopTime(day, CUTOFF_TIME, timeZone);

const weekdayOf = (day: string) => weekdays[new Date(day).getUTCDay()]!;

/** How many deliveries the plan has on this day. The last day of a month stands for the chosen dates that the month lacks. */
function countPlanned({ type, deliveryDays, deliveryDates }: SubscriptionPlan, day: string): number {
  if (type === 'daily') return 1;
  if (type === 'weekly') return Number(deliveryDays.includes(weekdayOf(day)));
  const date = day.slice(-2);
  const isLastDay = dayAfter(day).endsWith('-01');
  return deliveryDates.filter(chosen => chosen === date || (isLastDay && chosen > date)).length;
}

/** The plan's first day after `day`. */
function nextPlannedDay(plan: SubscriptionPlan, day: string): string {
  let next = dayAfter(day);
  while (!countPlanned(plan, next)) next = dayAfter(next);
  return next;
}

/** Whether the shop delivers on this day. */
export const deliversOn = (day: string, delivery: Partial<DeliverySettings>): boolean =>
  deliveryWeekdays(delivery).includes(weekdayOf(day));

/** Returns `day`, or the first day after it on which the shop delivers and nothing of the subscription is due yet. */
function firstFreeDay(day: string, delivery: Partial<DeliverySettings>, taken: ReadonlySet<string>): string {
  let next = day;
  while (!deliversOn(next, delivery) || taken.has(next)) next = dayAfter(next);
  return next;
}

/**
 * Returns the day of every delivery of a valid plan that is bought at `at`. What the plan has for a day without
 * deliveries, or for one that has its delivery already, comes on the next day.
 */
export function scheduleDeliveries(
  plan: SubscriptionPlan,
  at: Date,
  delivery: Partial<DeliverySettings>,
  timeZone: string,
): string[] {
  const today = toShopTime(at, timeZone).day;
  let planned = isBeforeCutoff(at, timeZone) ? today : dayAfter(today);
  const days = new Set<string>();
  const total = plan.totalDeliveries / plan.qtyPerDay;
  while (days.size < total) {
    planned = nextPlannedDay(plan, planned);
    const end = Math.min(total, days.size + countPlanned(plan, planned));
    while (days.size < end) days.add(firstFreeDay(planned, delivery, days));
  }
  return [...days];
}

/**
 * Moves the next delivery to a day on which the shop delivers, because it may have changed its delivery days since the
 * subscription was bought.
 */
export function rescheduleNext<T extends Progress>(subscription: T, delivery: Partial<DeliverySettings>): T {
  const { ordersAt } = subscription;
  const day = getNextDate(subscription);
  if (!day || deliversOn(day, delivery)) return subscription;
  const added = firstFreeDay(day, delivery, new Set(ordersAt));
  const moved = [...ordersAt.filter(other => other !== day), added].sort();
  // The delivery that is now next may also be on a day without deliveries.
  return rescheduleNext({ ...subscription, ordersAt: moved }, delivery);
}

/** Moves a delivery to the end of the subscription. */
export function appendDelivery(
  plan: SubscriptionPlan,
  day: string,
  ordersAt: readonly string[],
  delivery: Partial<DeliverySettings>,
): string[] {
  const added = firstFreeDay(nextPlannedDay(plan, ordersAt.at(-1)!), delivery, new Set(ordersAt));
  return [...ordersAt.filter(other => other !== day), added];
}
