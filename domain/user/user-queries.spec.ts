import { expect, it } from 'vitest';
import { usersByPrefix } from './user-queries.ts';

it.each([
  ['0171 123', '+49', 'phoneNo', '+49171123'],
  ['(555) 123-4567', '+1', 'phoneNo', '+15551234567'],
  ['٥٠١٢', '+965', 'phoneNo', '+9655012'],
  ['+44 20', '+49', 'phoneNo', '+4420'],
  ['Jana 2', '+49', 'lowercaseName', 'jana 2'],
])('searches "%s" in a shop in %s as %s %s', (text, countryCode, field, prefix) =>
  expect(usersByPrefix('user', text, countryCode).where).toContainEqual([field, '>=', prefix]),
);
