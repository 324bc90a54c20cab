import { extractDigits } from '../text/digits.ts';

type Pincode = string | number;

/** Compares pincodes ignoring separators ("682 001"), case and the script of the digits. */
export const isSamePincode = (a: Pincode, b: Pincode): boolean => normalize(a) === normalize(b);

const normalize = (pincode: Pincode) =>
  String(pincode)
    .replaceAll(/\p{Nd}/gu, extractDigits)
    .replaceAll(/[^\p{L}\p{N}]/gu, '')
    .toUpperCase();
