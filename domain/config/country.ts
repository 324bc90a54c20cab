/** Only India has states with tax codes, and pincodes of six digits. */
export const isIndian = (currencyCode: string): boolean => currencyCode === 'INR';

const METERS_PER_MILE = 1609.344;

/** Converts a distance to the unit on the country's road signs, which is the mile in the United States and in Britain. */
export function roadDistance(
  meters: number,
  { currencyCode, defaultCountryCode }: Record<'currencyCode' | 'defaultCountryCode', string>,
): { value: number; unit: 'mile' | 'kilometer' } {
  // Other countries also use the dollar, or the calling code +1.
  const hasMiles = currencyCode === 'GBP' || (currencyCode === 'USD' && defaultCountryCode === '+1');
  return hasMiles
    ? { value: meters / METERS_PER_MILE, unit: 'mile' }
    : { value: meters / 1000, unit: 'kilometer' };
}
