import { expect, it } from 'vitest';
import { isVerifiedNumber } from './verified-phone.ts';

it.each([
  ['in the same notation', '+919876543210', true, true],
  ['as it is dialled at home', '098765 43210', true, true],
  ['in another country', '+1 9876543210', true, false],
  ['without its first digits', '6543210', true, false],
  ['that the user has only entered', '+919876543210', false, false],
  ['of which nothing is known', '+919876543210', undefined, false],
])(
  'recognizes the number that a user signs in with: a number %s',
  (_, entered, isPhoneVerified, expected) => {
    expect(isVerifiedNumber(entered, { phoneNo: '+919876543210', isPhoneVerified }, '+91')).toBe(expected);
  },
);
