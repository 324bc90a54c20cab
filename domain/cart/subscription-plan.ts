/** When and how often a subscription is delivered. */
export interface SubscriptionPlan {
  type: 'daily' | 'weekly' | 'monthly';
  qtyPerDay: number;
  deliveryDays?: readonly unknown[];
  deliveryDates?: readonly unknown[];
  totalWeeks?: number;
  totalMonths?: number;
  /** In pieces. */
  totalDeliveries: number;
}
