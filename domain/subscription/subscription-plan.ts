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
