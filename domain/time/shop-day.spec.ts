import { expect, it } from 'vitest';
import { parseLongDate, shopDay } from './shop-day.ts';

const timeZone = 'America/New_York';

it.each([
  ['Wednesday, December 30', '2026-12-30'],
  ['Friday, January 01', '2027-01-01'],
  ['Friday, January 02', undefined],
  ['in two days', undefined],
])('reads "%s" after 30 December 2026 as %s', (text, day) =>
  expect(parseLongDate(text, new Date('2026-12-31T01:00:00Z'), timeZone)).toEqual(
    day && shopDay(new Date(`${day}T17:00:00Z`), timeZone),
  ),
);
