import type { EnvironmentConfig } from '../config/environment.ts';

/** What a price depends on, besides the product and the quantity. */
export interface PricingContext {
  /** Empty for a guest. */
  uid: string;
  isRetailer: boolean;
  /** Whether quotation products are ordered without a price. */
  RFQFeature: boolean;
  at: Date;
  timeZone: string;
}

export const createPricingContext = (
  user: { uid?: string; subRole?: string },
  {
    priceForRetail,
    RFQFeature,
    timeZone,
  }: Pick<EnvironmentConfig, 'priceForRetail' | 'RFQFeature' | 'timeZone'>,
  at: Date,
): PricingContext => ({
  uid: user.uid ?? '',
  isRetailer: priceForRetail && user.subRole === 'retailer',
  RFQFeature,
  at,
  timeZone,
});
