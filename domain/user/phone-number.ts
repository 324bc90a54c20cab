import { extractDigits } from '../text/digits.ts';

/** How many digits national numbers have: one length, or the shortest and the longest. */
export type PhoneLength = number | readonly [min: number, max: number];

/** Whether the national number can be complete. */
export const isPhoneNoComplete = (phoneNo: string, length: PhoneLength): boolean =>
  phoneNo.length >= (typeof length === 'number' ? length : length[0]);

/**
 * Returns the national number, without the country code. Also handles autofilled or pasted numbers in full format:
 * "+91 98765 43210", "098765 43210".
 */
export function nationalNumber(input: string, countryCode: string, length: PhoneLength): string {
  const national = input.trim().startsWith(countryCode) ? input.trim().slice(countryCode.length) : input;
  const digits = extractDigits(national);
  // With several lengths, a trunk zero cannot be told by the length. Numbers that receive text messages never begin with 0.
  const [min, max] = typeof length === 'number' ? [length, length] : length;
  return (min < max || digits.length > max ? digits.replace(/^0+/, '') : digits).slice(0, max);
}

/** Italy, San Marino, the Vatican, Ivory Coast and Gabon. */
const countriesDialledWithZero = ['+39', '+378', '+379', '+225', '+241'];

/**
 * Returns a number that can be dialled from anywhere. In most countries the zero before the area code is only dialled
 * at home: 03-1234-5678 in Tokyo is +81 3-1234-5678.
 */
export function internationalNumber(phoneNo: string, countryCode: string): string {
  // Most countries dial 00 for the plus sign.
  if (/^(\+|00)/.test(phoneNo)) return phoneNo.replace(/^00/, '+');
  return (
    countryCode + (countriesDialledWithZero.includes(countryCode) ? phoneNo : phoneNo.replace(/^0+/, ''))
  );
}

/** Prepends the country code, unless the form value already contains it. */
export const withCountryCode = (phoneNo: string, countryCode: string) =>
  phoneNo.includes(countryCode) ? phoneNo : countryCode + phoneNo;
