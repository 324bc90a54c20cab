/** How people can take a product regularly, settings/subscription. */
export interface SubscriptionSettings {
  isActive: boolean;
  isCashAllowed: boolean;
  dailyDeliveries: DeliveryRange;
  /** Weeks. */
  weeklyDeliveries: DeliveryRange;
  /** Months. */
  monthlyDeliveries: DeliveryRange;
}

interface DeliveryRange {
  min: number;
  max: number;
}
