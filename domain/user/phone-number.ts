import { extractDigits } from '../text/digits.ts';

/**
 * Returns the national number, without the country code. Also handles autofilled or pasted numbers in full format:
 * "+91 98765 43210", "098765 43210".
 */
export function nationalNumber(input: string, countryCode: string, length: number): string {
  const national = input.trim().startsWith(countryCode) ? input.trim().slice(countryCode.length) : input;
  const digits = extractDigits(national);
  return (digits.length > length ? digits.replace(/^0+/, '') : digits).slice(0, length);
}

/** Prepends the country code, unless the form value already contains it. */
export const withCountryCode = (phoneNo: string, countryCode: string) =>
  phoneNo.includes(countryCode) ? phoneNo : countryCode + phoneNo;
