import { expect, it } from 'vitest';
import { findRequestObstacle, fitsSchedule, type RequestedTime } from './service-request.ts';
import { offeredDates, type ServiceSchedule } from './service.ts';

const timeZone = 'Asia/Kolkata';
const noon = (day: number) => new Date(`2026-03-${String(day).padStart(2, '0')}T12:00+05:30`);
/** Wednesday in the shop, and still Tuesday in UTC. */
const now = new Date('2026-03-04T00:10+05:30');
const slot = { start: '09:00 AM', end: '12:00 PM' };
const schedule: ServiceSchedule = {
  active: true,
  mandatory: true,
  maxDays: 7,
  days: ['Monday', 'Wednesday', 'Friday'],
  timeSchedules: [slot],
};

it.each<[Partial<ServiceSchedule>, number[]]>([
  [{}, [6, 9, 11]],
  [{ maxDays: 6 }, [6, 9]],
  [{ maxDays: 0 }, []],
  [{ active: false }, []],
])('with %j, offers the days %j', (fields, days) => {
  expect(offeredDates({ ...schedule, ...fields }, now, timeZone)).toEqual(days.map(noon));
});

it.each<[string, Partial<RequestedTime>, Partial<ServiceSchedule>, boolean]>([
  ['the last offered day', { date: noon(11), time: slot }, {}, true],
  ['a date without a time', { date: noon(6) }, {}, true],
  ['the day that has just begun', { date: noon(4) }, {}, true],
  ['no date when it is optional', {}, { mandatory: false }, true],
  ['no date when the schedule is off', {}, { active: false }, true],
  ['no date when it is mandatory', {}, {}, false],
  ['a time without a date', { time: slot }, { mandatory: false }, false],
  ['a past day', { date: noon(2) }, {}, false],
  ['a day too far ahead', { date: noon(13) }, {}, false],
  ['another weekday', { date: noon(5) }, {}, false],
  ['another time', { date: noon(6), time: { ...slot, end: '11:00 PM' } }, {}, false],
  ['a date when the schedule is off', { date: noon(6) }, { active: false }, false],
])('checks %s', (_, requested, fields, fits) => {
  const choice = { date: null, time: null, ...requested };
  expect(fitsSchedule(choice, { ...schedule, ...fields }, now, timeZone)).toBe(fits);
});

it.each<[string, Partial<RequestedTime>, Partial<ServiceSchedule> | undefined, string | undefined]>([
  ['a time that is still offered', { date: noon(6), time: slot }, {}, undefined],
  ['a time that has passed', { date: noon(2), time: slot }, {}, 'passed'],
  ['a day that has passed, of a deleted service', { date: noon(2) }, undefined, 'passed'],
  ['a time that was taken out', { date: noon(6), time: slot }, { timeSchedules: [] }, 'closed'],
  ['a weekday that was taken out', { date: noon(6) }, { days: ['Monday'] }, 'closed'],
  ['a schedule that was switched off', { date: noon(6) }, { active: false }, undefined],
  ['no date', {}, {}, undefined],
])('finds what is wrong with %s while the request waits', (_, requested, fields, expected) => {
  const request = { status: 'Pending', schedule: { date: null, time: null, ...requested } } as const;
  const service = fields && { schedule: { ...schedule, ...fields } };
  expect(findRequestObstacle(request, service, now, timeZone)).toBe(expected);
  expect(findRequestObstacle({ ...request, status: 'Completed' }, service, now, timeZone)).toBeUndefined();
});
