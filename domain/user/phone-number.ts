import { extractDigits, toLatinDigits } from '../text/digits.ts';

/** How many digits national numbers have: one length, or the shortest and the longest. */
export type PhoneLength = number | readonly [min: number, max: number];

/** Italy, San Marino, the Vatican, Ivory Coast and Gabon. */
const countriesDialledWithZero = ['+39', '+378', '+379', '+225', '+241'];

/**
 * Trunk prefixes other than 0, by country code. They are dialled only within the country. In Russia, a number itself can also
 * begin with an 8.
 */
const trunkPrefixes: Readonly<Record<string, RegExp>> = {
  '+1': /^1/,
  '+7': /^8(?=(\D*\d){10}$)/,
  '+36': /^06/,
};

const removeTrunkPrefix = (phoneNo: string, countryCode: string): string =>
  countriesDialledWithZero.includes(countryCode)
    ? phoneNo
    : phoneNo.replace(trunkPrefixes[countryCode] ?? /^0+/, '');

const lengthLimits = (length: PhoneLength) => (typeof length === 'number' ? [length, length] : length);

/** Whether the phone number has enough digits, with or without its country code. */
export const isPhoneNoComplete = (phoneNo: string, length: PhoneLength): boolean =>
  phoneNo.length >= lengthLimits(length)[0];

/** Whether this is a complete national number, without a country code. */
export const isNationalNumber = (phoneNo: string, length: PhoneLength): boolean =>
  /^\d+$/.test(phoneNo) && isPhoneNoComplete(phoneNo, length) && phoneNo.length <= lengthLimits(length)[1];

/**
 * Returns the national number of a phone number that is typed, pasted or autofilled in any format: "98765 43210",
 * "+91 98765 43210", "098765 43210". It is called after each key. While the input may still be a country code and only a part
 * of the number, it is returned in full, which is no national number: cut off, it would be that of somebody else.
 */
export function nationalNumber(input: string, countryCode: string, length: PhoneLength): string {
  const [min, max] = lengthLimits(length);
  const code = countryCode.slice(1);
  const digits = extractDigits(input);
  if (input.trim().startsWith('+'))
    return digits.startsWith(code)
      ? nationalNumber(digits.slice(code.length), countryCode, length)
      : `+${digits}`;

  // With several lengths, a trunk zero cannot be told by the length. Numbers that receive text messages never begin with 0.
  const number = min < max || digits.length > max ? removeTrunkPrefix(digits, countryCode) : digits;
  if (number.length <= max || !number.startsWith(code)) return number.slice(0, max);
  const withoutCode = removeTrunkPrefix(number.slice(code.length), countryCode);
  return withoutCode.length < min ? number : withoutCode.slice(0, max);
}

/**
 * Returns a number that can be dialled from anywhere. In most countries the zero before the area code is only dialled
 * at home: 03-1234-5678 in Tokyo is +81 3-1234-5678.
 */
export function internationalNumber(phoneNo: string, countryCode: string): string {
  // Most countries dial 00 for the plus sign.
  const entered = toLatinDigits(phoneNo)
    .trim()
    .replace(/^\(?(\+|00)/, '+');
  const isInternational = entered.startsWith('+');
  const prefix = isInternational ? entered : countryCode;
  // "(0)" marks a zero that most countries only dial at home.
  const zero = countriesDialledWithZero.some(code => prefix.startsWith(code)) ? '0' : '';
  const number = entered.replace('(0)', zero).replaceAll(/[()]/g, '');
  return isInternational ? number : countryCode + removeTrunkPrefix(number, countryCode);
}

/** Prepends the country code, unless the form value already contains it. */
export const withCountryCode = (phoneNo: string, countryCode: string) =>
  phoneNo.includes(countryCode) ? phoneNo : countryCode + phoneNo;
