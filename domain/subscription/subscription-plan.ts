import type { TimeSlot } from '../time/time-slot.ts';
import type { SubscriptionSettings } from './subscription-settings.ts';

const weekdays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
const dates = Array.from({ length: 31 }, (_, day) => String(day + 1).padStart(2, '0'));

/** How often a product comes, and for how long. A cart's line has it, and later the subscription itself. */
export interface SubscriptionPlan {
  type: 'daily' | 'weekly' | 'monthly';
  /** Units on each day of delivery. */
  qtyPerDay: number;
  /** "Sunday" to "Saturday"; only of a weekly plan. */
  deliveryDays: readonly string[];
  /** "01" to "31"; only of a monthly plan. */
  deliveryDates: readonly string[];
  totalWeeks: number;
  totalMonths: number;
  /** Units over the whole plan. */
  totalDeliveries: number;
  /** When it comes on each of its days; empty: at any time. */
  deliverySlot?: Partial<TimeSlot>;
  /** A copy, with the entry of the price list that was chosen. */
  product?: { variantValue?: string };
}

/** What somebody has chosen, and nothing of what the phone has reckoned or copied. */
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

/** Does the shop offer a plan of this length, and does it bring as many units as it says? */
export function isPlanOffered(plan: SubscriptionPlan, settings: SubscriptionSettings): boolean {
  const { type, qtyPerDay, totalDeliveries } = plan;
  const [length, daysInEach, range] = {
    daily: [totalDeliveries / qtyPerDay, 1, settings.dailyDeliveries] as const,
    weekly: [plan.totalWeeks, plan.deliveryDays.length, settings.weeklyDeliveries] as const,
    monthly: [plan.totalMonths, plan.deliveryDates.length, settings.monthlyDeliveries] as const,
  }[type];
  return (
    settings.isActive &&
    [qtyPerDay, length, daysInEach].every(count => Number.isInteger(count) && count > 0) &&
    totalDeliveries === length * daysInEach * qtyPerDay &&
    range.min <= length &&
    length <= range.max
  );
}
