import type { EnvironmentConfig } from '../config/environment.ts';

/** What a price hangs on, beside the product and the quantity. */
export interface PricingContext {
  /** Empty for a guest. */
  uid: string;
  isRetailer: boolean;
  at: Date;
  timeZone: string;
}

export const createPricingContext = (
  person: { uid?: string; subRole?: string },
  { priceForRetail, timeZone }: Pick<EnvironmentConfig, 'priceForRetail' | 'timeZone'>,
  at: Date,
): PricingContext => ({
  uid: person.uid ?? '',
  isRetailer: priceForRetail && person.subRole === 'retailer',
  at,
  timeZone,
});
