import { expect, it } from 'vitest';
import { fromShopTime, toShopTime } from './shop-clock.ts';

it.each([
  ['a winter day', 'Europe/Berlin', '2026-01-15', '09:05', '2026-01-15T08:05:00Z'],
  ['the morning before clocks change', 'Europe/Berlin', '2026-03-29', '01:59', '2026-03-29T00:59:00Z'],
  ['the afternoon after clocks changed', 'Europe/Berlin', '2026-03-29', '12:00', '2026-03-29T10:00:00Z'],
  ['a time that is skipped', 'Europe/Berlin', '2026-03-29', '02:30', '2026-03-29T01:30:00Z'],
  [
    'a midnight that is skipped west of UTC',
    'America/Santiago',
    '2026-09-06',
    '00:00',
    '2026-09-06T04:00:00Z',
  ],
  ['a midnight that is skipped east of UTC', 'Africa/Cairo', '2026-04-24', '00:00', '2026-04-23T22:00:00Z'],
  [
    'the last minute of a day whose last hour repeats',
    'Africa/Cairo',
    '2026-10-29',
    '23:59',
    '2026-10-29T21:59:00Z',
  ],
])('converts %s to a timestamp', (_, timeZone, day, time, timestamp) => {
  const at = fromShopTime(day, time, timeZone);
  expect(at).toEqual(new Date(timestamp));
  expect(toShopTime(at, timeZone).day).toBe(day);
});
