import type { TimeSlot } from '../time/time-slot.ts';
import { sortWeekdays } from '../time/weekdays.ts';
import type { DeliveryRange, SubscriptionSettings } from './subscription-settings.ts';

export const monthDates = Array.from({ length: 31 }, (_, day) => String(day + 1).padStart(2, '0'));

export const planTypes = ['daily', 'weekly', 'monthly'] as const;

export const MAX_QTY_PER_DAY = 10_000;

/** The frequency and length of a subscription. Stored on the cart line, and later on the subscription. */
export interface SubscriptionPlan {
  type: (typeof planTypes)[number];
  /** Units per delivery day. */
  qtyPerDay: number;
  /** "Sunday" to "Saturday". Weekly plans only. */
  deliveryDays: readonly string[];
  /** "01" to "31". Monthly plans only. */
  deliveryDates: readonly string[];
  totalWeeks: number;
  totalMonths: number;
  /** Units over the whole plan. */
  totalDeliveries: number;
  /** The time slot on each delivery day. Empty: any time. */
  deliverySlot?: Partial<TimeSlot>;
  /** A copy of the product. `variantValue` is the selected price list entry. */
  product?: { variantValue?: string };
}

/** What the subscription form asks for. `length` is the number of days, weeks or months. */
export type PlanChoices = Pick<SubscriptionPlan, 'type' | 'qtyPerDay' | 'deliverySlot'> &
  Partial<Pick<SubscriptionPlan, 'deliveryDays' | 'deliveryDates'>> & { length: number };

export function createPlan(choices: PlanChoices): SubscriptionPlan {
  const { type, length, qtyPerDay, deliveryDays = [], deliveryDates = [], deliverySlot = {} } = choices;
  const daysPerPeriod = { daily: 1, weekly: deliveryDays.length, monthly: deliveryDates.length }[type];
  const totals = {
    totalWeeks: length,
    totalMonths: length,
    totalDeliveries: length * daysPerPeriod * qtyPerDay,
  };
  return { ...pickPlanFields({ type, qtyPerDay, deliveryDays, deliveryDates, ...totals }), deliverySlot };
}

/** Returns only the fields that the customer chose, dropping those that the client calculated or copied. */
export function pickPlanFields({
  type,
  qtyPerDay,
  totalDeliveries,
  ...plan
}: SubscriptionPlan): SubscriptionPlan {
  const [isWeekly, isMonthly] = [type === 'weekly', type === 'monthly'];
  return {
    type,
    qtyPerDay,
    totalDeliveries,
    deliveryDays: isWeekly ? sortWeekdays(plan.deliveryDays) : [],
    deliveryDates: isMonthly ? monthDates.filter(date => plan.deliveryDates.includes(date)) : [],
    totalWeeks: isWeekly ? plan.totalWeeks : 0,
    totalMonths: isMonthly ? plan.totalMonths : 0,
  };
}

/** How many days, weeks or months a plan of this type can have. */
export const getLengthRange = (
  type: SubscriptionPlan['type'],
  settings: SubscriptionSettings,
): DeliveryRange => settings[`${type}Deliveries`];

/** Whether the plan's length is within the shop's limits and its `totalDeliveries` matches its schedule. */
export function isPlanOffered(plan: SubscriptionPlan, settings: SubscriptionSettings): boolean {
  const { type, qtyPerDay, totalDeliveries } = plan;
  const range = getLengthRange(type, settings);
  const [periods, daysPerPeriod] = {
    daily: [totalDeliveries / qtyPerDay, 1] as const,
    weekly: [plan.totalWeeks, plan.deliveryDays.length] as const,
    monthly: [plan.totalMonths, plan.deliveryDates.length] as const,
  }[type];
  return (
    settings.isActive &&
    [qtyPerDay, periods, daysPerPeriod].every(count => Number.isInteger(count) && count > 0) &&
    totalDeliveries === periods * daysPerPeriod * qtyPerDay &&
    range.min <= periods &&
    periods <= range.max
  );
}
