import type { TimeSlot } from '../time/time-slot.ts';
import type { SubscriptionSettings } from './subscription-settings.ts';

const weekdays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
const dates = Array.from({ length: 31 }, (_, day) => String(day + 1).padStart(2, '0'));

/** The frequency and length of a subscription. Stored on the cart line, and later on the subscription. */
export interface SubscriptionPlan {
  type: 'daily' | 'weekly' | 'monthly';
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

/** Returns only the fields that the customer chose, dropping those that the client calculated or copied. */
export function pickPlanFields({
  type,
  qtyPerDay,
  totalDeliveries,
  ...plan
}: SubscriptionPlan): SubscriptionPlan {
  const [isWeekly, isMonthly] = [type === 'weekly', type === 'monthly'];
  return {
    ...{ type, qtyPerDay, totalDeliveries },
    deliveryDays: isWeekly ? weekdays.filter(day => plan.deliveryDays.includes(day)) : [],
    deliveryDates: isMonthly ? dates.filter(date => plan.deliveryDates.includes(date)) : [],
    totalWeeks: isWeekly ? plan.totalWeeks : 0,
    totalMonths: isMonthly ? plan.totalMonths : 0,
  };
}

/** Whether the plan's length is within the shop's limits and its `totalDeliveries` matches its schedule. */
export function isPlanOffered(plan: SubscriptionPlan, settings: SubscriptionSettings): boolean {
  const { type, qtyPerDay, totalDeliveries } = plan;
  const [periods, daysPerPeriod, range] = {
    daily: [totalDeliveries / qtyPerDay, 1, settings.dailyDeliveries] as const,
    weekly: [plan.totalWeeks, plan.deliveryDays.length, settings.weeklyDeliveries] as const,
    monthly: [plan.totalMonths, plan.deliveryDates.length, settings.monthlyDeliveries] as const,
  }[type];
  return (
    settings.isActive &&
    [qtyPerDay, periods, daysPerPeriod].every(count => Number.isInteger(count) && count > 0) &&
    totalDeliveries === periods * daysPerPeriod * qtyPerDay &&
    range.min <= periods &&
    periods <= range.max
  );
}
