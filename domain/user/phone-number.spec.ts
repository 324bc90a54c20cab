import { expect, it } from 'vitest';
import { nationalNumber } from './phone-number.ts';

it.each([
  ['9876543210', '9876543210', 'as typed'],
  ['98765', '98765', 'partly typed'],
  ['98765432101', '9876543210', 'an extra digit is dropped'],
  ['91987654321', '9198765432', 'a number may begin like the country code'],
  ['+91 98765 43210', '9876543210', 'pasted in full'],
  ['098765 43210', '9876543210', 'with a leading trunk zero'],
  ['٩٨٧٦٥٤٣٢١٠', '9876543210', 'from an Arabic keyboard'],
  ['९८७६५४३२१०', '9876543210', 'from a Hindi keyboard'],
  ['call me', '', 'no number'],
])('%s becomes "%s": %s', (input, number) => expect(nationalNumber(input, '+91', 10)).toBe(number));
