import { expect, it } from 'vitest';
import type { PickDropOrder } from './pick-drop-order.ts';
import { awaitsStaff, isPickupDayOver, suggestPickupTime } from './pickup-time.ts';

it.each([
  ['10:00', '10:30'],
  ['23:45', '23:59'],
])('suggests a pickup time later on the same day: at %s, %s', (now, time) => {
  expect(suggestPickupTime(new Date(`2026-12-27T${now}`))).toEqual(new Date(`2026-12-27T${time}`));
});

it.each<[string, Partial<PickDropOrder>, string, boolean]>([
  ['half an hour after the pickup time', {}, '17:00', false],
  ['a minute later', {}, '17:01', true],
  ['a minute later, when the agent has the parcel', { status: 'picked' }, '17:01', false],
  ['at the end of the day, when the agent has the parcel', { status: 'picked' }, '18:29', false],
  ['the next day, when the agent still has the parcel', { status: 'picked' }, '18:30', true],
  ['before the pickup time, when no agent can take it', { delivery: { cost: 1 } }, '16:00', true],
  ['once it is cancelled', { status: 'cancelled', delivery: { cost: 1 } }, '17:01', false],
])('leaves a parcel for 10 PM to staff: %s', (_, fields, time, expected) => {
  const pickup = { address: '', lat: 0, lng: 0, date: 'Tue, Dec 29, 2026', time: '10:00 PM' };
  const job = { status: 'pending', pickup, delivery: { cost: 1, agentId: 'dev' }, ...fields };
  const now = new Date(`2026-12-29T${time}Z`);
  expect(awaitsStaff(job as PickDropOrder, now, 'Asia/Kolkata')).toBe(expected);
});

it.each([
  ['Mon, Dec 28, 2026', '11:59 PM', true],
  ['Tue, Dec 29, 2026', '12:00 AM', false],
  ['Wed, Dec 30, 2026', '09:00 AM', false],
  ['a day in another format', '09:00 AM', false],
])(
  "knows on December 29 in the shop's time zone whether a pickup day is over: %s, %s",
  (date, time, expected) => {
    expect(isPickupDayOver({ date, time }, new Date('2026-12-28T19:00Z'), 'Asia/Kolkata')).toBe(expected);
  },
);
