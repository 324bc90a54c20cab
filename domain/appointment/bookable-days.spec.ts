import { expect, it } from 'vitest';
import { bookableDays, findOpenSlot } from './bookable-days.ts';

const schedule = [{ start: '10:00 AM', end: '11:00 AM', slotLimit: 1 }];
const schedules = [
  { day: 'Monday', active: true, schedule },
  { day: 'Tuesday', active: false, schedule },
  { day: 'Wednesday', active: true, schedule: [] },
  { day: 'Thursday', active: true, schedule },
  { day: 'Sunday', active: true, schedule },
];
// Already Monday in India, and still Sunday in New York.
const now = new Date('2026-12-27T20:00:00Z');

it.each<[number, string, string[]]>([
  [0, 'Asia/Kolkata', []],
  [1, 'Asia/Kolkata', ['Monday 28-12-2026']],
  [7, 'Asia/Kolkata', ['Monday 28-12-2026', 'Thursday 31-12-2026', 'Sunday 03-01-2027']],
  [7, 'America/New_York', ['Sunday 27-12-2026', 'Monday 28-12-2026', 'Thursday 31-12-2026']],
])('offers the active weekdays with slots among %i days in %s', (maxDays, timeZone, expected) => {
  const days = bookableDays({ maxDays, schedules }, now, timeZone);
  expect(days.map(({ day, date }) => `${day} ${date}`)).toEqual(expected);
});

// It is 01:30 AM in India.
it.each([
  ['01:30 AM', '02:30 AM', false],
  ['01:31 AM', '02:30 AM', true],
  ['11:00 PM', '01:00 AM', true],
  ['Dawn', 'Sunrise', true],
])('decides whether today’s slot from %s to %s is still open', (start, end, isOpen) => {
  const slot = { start, end, slotLimit: 1 };
  const plan = { maxDays: 8, schedules: [{ day: 'Monday', active: true, schedule: [slot] }] };
  const days = bookableDays(plan, now, 'Asia/Kolkata');
  expect(days.map(day => !!findOpenSlot(day, slot))).toEqual([isOpen, true]);
});
