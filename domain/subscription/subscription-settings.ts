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

/** The most days, weeks or months that a shop can offer. */
export const MAX_PLAN_LENGTH = 366;

export interface DeliveryRange {
  min: number;
  max: number;
}
