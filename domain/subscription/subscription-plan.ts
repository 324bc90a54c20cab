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
  /** A copy, with the entry of the price list that was chosen. */
  product?: { variantValue?: string };
}

/** settings/subscription */
export interface SubscriptionSettings {
  isActive: boolean;
  isCashAllowed: boolean;
  /** Days, weeks and months that a plan may have. */
  dailyDeliveries: Range;
  weeklyDeliveries: Range;
  monthlyDeliveries: Range;
}

interface Range {
  min: number;
  max: number;
}

/** Does the shop offer a plan of this length, and does it bring as many units as it says? */
export function isPlanOffered(plan: SubscriptionPlan, settings: SubscriptionSettings): boolean {
  const { type, qtyPerDay, totalDeliveries } = plan;
  const [length, daysInEach, range] = {
    daily: [totalDeliveries / qtyPerDay, 1, settings.dailyDeliveries] as const,
    weekly: [plan.totalWeeks, new Set(plan.deliveryDays).size, settings.weeklyDeliveries] as const,
    monthly: [plan.totalMonths, new Set(plan.deliveryDates).size, settings.monthlyDeliveries] as const,
  }[type];
  return (
    settings.isActive &&
    [qtyPerDay, length, daysInEach].every(count => Number.isInteger(count) && count > 0) &&
    totalDeliveries === length * daysInEach * qtyPerDay &&
    range.min <= length &&
    length <= range.max
  );
}
