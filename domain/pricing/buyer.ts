import type { EnvironmentConfig } from '../config/environment.ts';

/** What a price hangs on, beside the product and the quantity. */
export interface Buyer {
  /** Empty for a guest. */
  uid: string;
  isRetailer: boolean;
  at: Date;
  timeZone: string;
}

export const buyerOf = (
  person: { uid?: string; subRole?: string },
  { priceForRetail, timeZone }: Pick<EnvironmentConfig, 'priceForRetail' | 'timeZone'>,
  at: Date,
): Buyer => ({
  uid: person.uid ?? '',
  isRetailer: priceForRetail && person.subRole === 'retailer',
  at,
  timeZone,
});
