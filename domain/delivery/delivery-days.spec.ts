import { expect, it } from 'vitest';
import type { TimeSlot } from '../time/time-slot.ts';
import { isDeliveringAt } from './delivery-days.ts';

const day = [
  { start: '04:00 PM', end: '07:00 PM' },
  { start: '09:00 AM', end: '12:00 PM' },
];
const night = [{ start: '08:00 PM', end: '02:00 AM' }];

// December 21, 2026 is a Monday. The shop's day begins at 18:30 UTC.
it.each<[string, string, TimeSlot[], boolean]>([
  ['in the night, without delivery times', '2026-12-21T02:33', [], true],
  ['before the first delivery time', '2026-12-21T08:59', day, false],
  ['when the first delivery time starts', '2026-12-21T09:00', day, true],
  ['between two delivery times', '2026-12-21T13:00', day, true],
  ['a minute before the last delivery time ends', '2026-12-21T18:59', day, true],
  ['when the last delivery time has ended', '2026-12-21T19:00', day, false],
  ['on a day without deliveries', '2026-12-22T10:00', day, false],
  ['after midnight, in a time that ends at 2', '2026-12-22T01:59', night, true],
  ['after midnight, without a delivery on the day before', '2026-12-21T01:59', night, false],
  ['until midnight', '2026-12-21T23:59', [{ start: '08:00 PM', end: '12:00 AM' }], true],
])('knows whether the shop delivers %s', (_, time, timeSchedules, expected) => {
  const settings = { isDeliverySchedule: true, deliveryDays: ['Monday'], timeSchedules };
  expect(isDeliveringAt(new Date(`${time}+05:30`), settings, 'Asia/Kolkata')).toBe(expected);
});

it.each([
  ['2026-12-22T10:00', true],
  ['2026-12-22T02:33', false],
])('keeps the hours, but not the days, of a schedule that is switched off: %s', (time, expected) => {
  const settings = { isDeliverySchedule: false, deliveryDays: ['Monday'], timeSchedules: day };
  expect(isDeliveringAt(new Date(`${time}+05:30`), settings, 'Asia/Kolkata')).toBe(expected);
});
