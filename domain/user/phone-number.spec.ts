import { expect, it } from 'vitest';
import { internationalNumber, isNationalNumber, nationalNumber, type PhoneLength } from './phone-number.ts';

it.each([
  ['9876543210', '9876543210', 'as typed'],
  ['98765', '98765', 'partly typed'],
  ['98765432101', '9876543210', 'an extra digit is dropped'],
  ['9198765432', '9198765432', 'a number may begin like the country code'],
  ['+44 20 7946 0000', '+442079460000', 'the number of another country'],
  ['+91 98765 43210', '9876543210', 'pasted in full'],
  ['098765 43210', '9876543210', 'with a leading trunk zero'],
  ['٩٨٧٦٥٤٣٢١٠', '9876543210', 'from an Arabic keyboard'],
  ['९८७६५४३२१०', '9876543210', 'from a Hindi keyboard'],
  ['call me', '', 'no number'],
])('%s becomes "%s": %s', (input, number) => expect(nationalNumber(input, '+91', 10)).toBe(number));

it.each([
  ['1711234567', '1711234567', true],
  ['15112345678', '15112345678', true],
  ['0171 1234567', '1711234567', true],
  ['+49 1511 2345678', '15112345678', true],
  ['171123456', '171123456', false],
])('with 10 or 11 digits, %s becomes "%s" (complete: %s)', (input, number, isComplete) => {
  expect(nationalNumber(input, '+49', [10, 11])).toBe(number);
  expect(isNationalNumber(number, [10, 11])).toBe(isComplete);
});

it.each<[string, string, PhoneLength, string]>([
  ['+919876543210', '+91', 10, '9876543210'],
  ['919876543210', '+91', 10, '9876543210'],
  ['09876543210', '+91', 10, '9876543210'],
  ['+4915112345678', '+49', [10, 11], '15112345678'],
  ['4915112345678', '+49', [10, 11], '15112345678'],
  ['15551234567', '+1', 10, '5551234567'],
])('%s, typed key by key in %s, becomes a whole number', (keys, countryCode, length, number) => {
  let field = '';
  for (const key of keys) field = nationalNumber(field + key, countryCode, length);
  expect(field).toBe(number);
});

it.each(['+91987654321', '91987654321', '+442079460000'])('%s is no national number yet', keys => {
  let field = '';
  for (const key of keys) field = nationalNumber(field + key, '+91', 10);
  expect(isNationalNumber(field, 10)).toBe(false);
});

it.each([
  ['1 (555) 123-4567', '+1', '5551234567'],
  ['8 912 345 67 89', '+7', '9123456789'],
  ['06 20 123 4567', '+36', '201234567'],
])('%s with the prefix that is dialled at home in %s is %s', (input, countryCode, number) =>
  expect(nationalNumber(input, countryCode, number.length)).toBe(number),
);

it.each([
  ['0312345678', '+81', '+81312345678'],
  ['9876543210', '+91', '+919876543210'],
  ['0612345678', '+39', '+390612345678'],
  ['+44 20 7946 0000', '+81', '+44 20 7946 0000'],
  ['0049 30 1234567', '+49', '+49 30 1234567'],
  ['+49 (0)30 1234567', '+49', '+49 30 1234567'],
  ['0039 (0)6 1234567', '+49', '+39 06 1234567'],
  ['1-800-555-0100', '+1', '+1-800-555-0100'],
  ['800 555 35 35', '+7', '+7800 555 35 35'],
  ['٢٢٤٥ ٦٧٨٩', '+965', '+9652245 6789'],
])('%s in %s is dialled as %s', (phoneNo, countryCode, dialled) =>
  expect(internationalNumber(phoneNo, countryCode)).toBe(dialled),
);
