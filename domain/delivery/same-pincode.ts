import { digitsOf } from '../text/digits.ts';

type Pincode = string | number;

/** People write "682 001" as well, and keyboards have digits of their own: it is the same place, at the same price. */
export const isSamePincode = (one: Pincode, other: Pincode): boolean => plain(one) === plain(other);

const plain = (pincode: Pincode) =>
  String(pincode)
    .replaceAll(/\p{Nd}/gu, digitsOf)
    .replaceAll(/[^\p{L}\p{N}]/gu, '')
    .toUpperCase();
