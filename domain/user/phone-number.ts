import { digitsOf } from '../text/digits.ts';

/**
 * A phone number as people type it, without the country code. Phones also fill in and paste numbers written in full:
 * "+91 98765 43210", "098765 43210".
 */
export function nationalNumber(written: string, countryCode: string, length: number): string {
  const national = written.trim().startsWith(countryCode)
    ? written.trim().slice(countryCode.length)
    : written;
  const digits = digitsOf(national);
  return (digits.length > length ? digits.replace(/^0+/, '') : digits).slice(0, length);
}

/** Some forms hold the number with its country code already. */
export const withCountryCode = (phoneNo: string, countryCode: string) =>
  phoneNo.includes(countryCode) ? phoneNo : countryCode + phoneNo;
