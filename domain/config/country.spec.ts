import { expect, it } from 'vitest';
import { roadDistance } from './country.ts';

it.each([
  ['USD', '+1', 2, 'mile'],
  ['CAD', '+1', 3.218688, 'kilometer'],
  ['USD', '+593', 3.218688, 'kilometer'],
  ['GBP', '+44', 2, 'mile'],
])('with %s and %s, two miles are %d %s', (currencyCode, defaultCountryCode, value, unit) =>
  expect(roadDistance(3218.688, { currencyCode, defaultCountryCode })).toEqual({ value, unit }),
);
