import { isIndian } from '../config/country.ts';
import { extractDigits } from '../text/digits.ts';

/*
 * Fields for a pincode. India's pincodes have six digits. Postal codes elsewhere have other lengths, and some contain
 * letters.
 */

const INDIAN_LENGTH = 6;
export const MAX_PINCODE_LENGTH = 10;

export const pincodeKeyboard = (currencyCode: string): 'tel' | 'text' =>
  isIndian(currencyCode) ? 'tel' : 'text';

/** Returns what the field keeps of the typed text. */
export const cleanPincode = (text: string, currencyCode: string): string =>
  isIndian(currencyCode)
    ? extractDigits(text).slice(0, INDIAN_LENGTH)
    : text.trimStart().slice(0, MAX_PINCODE_LENGTH);

/** An empty pincode is not too short, because no field requires this check. */
export const isPincodeTooShort = (pincode: string, currencyCode: string): boolean =>
  isIndian(currencyCode) && pincode !== '' && pincode.length < INDIAN_LENGTH;

/** Returns each pincode of a typed or pasted list, such as "8001, 8002". */
export const splitPincodes = (text: string): string[] =>
  text
    .split(/[,;\t\r\n]/)
    .map(pincode => pincode.trim())
    .filter(Boolean);
