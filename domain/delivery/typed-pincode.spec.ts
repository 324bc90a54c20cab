import { expect, it } from 'vitest';
import { cleanPincode, isPincodeTooShort } from './typed-pincode.ts';

it.each([
  ['68200', 'INR', '68200', true],
  ['682 001', 'INR', '682001', false],
  ['६८२००१9', 'INR', '682001', false],
  ['', 'INR', '', false],
  ['1010', 'EUR', '1010', false],
  [' SW1A 1AA', 'GBP', 'SW1A 1AA', false],
])(
  'keeps of "%s" in a shop with %s: "%s", which is too short: %s',
  (typed, currencyCode, kept, isTooShort) => {
    const pincode = cleanPincode(typed, currencyCode);
    expect(pincode).toBe(kept);
    expect(isPincodeTooShort(pincode, currencyCode)).toBe(isTooShort);
  },
);
