import { toLatinDigits } from '../text/digits.ts';

type Pincode = string | number;

/**
 * Compares pincodes ignoring separators ("682 001"), case, the script of the digits, and the last four digits of a ZIP+4
 * code ("10001-1234").
 */
export const isSamePincode = (a: Pincode, b: Pincode): boolean => normalizePincode(a) === normalizePincode(b);

export const normalizePincode = (pincode: Pincode): string =>
  toLatinDigits(String(pincode))
    .replace(/^\s*(\d{5})-\d{4}\s*$/, '$1')
    .replaceAll(/[^\p{L}\p{N}]/gu, '')
    .toUpperCase();
