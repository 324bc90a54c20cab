/** Product subscription settings, settings/subscription. */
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
