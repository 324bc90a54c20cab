import { expect, it } from 'vitest';
import { deliveryDates } from './delivery-dates.ts';
import { isSlotOpen, slotsIdOf } from './delivery-slots.ts';

const timeZone = 'Asia/Kolkata';
const everyDay = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
/** 21 December 2026 is a Monday. */
const monday = (time: string) => new Date(`2026-12-21T${time}:00+05:30`);
const tillNine = { allowSameDayDelivery: true, lastDeliveryTime: '09:00 PM' };

it.each([
  ['tomorrow and the days after', '10:00', {}, 'Tue 22, Wed 23, Thu 24', 0],
  ['today first, before the last hour for it', '20:59', tillNine, 'Mon 21, Tue 22, Wed 23, Thu 24', 20],
  ['not from the last hour on', '21:00', tillNine, 'Tue 22, Wed 23, Thu 24', 0],
  [
    'today, although it is no delivery day',
    '10:00',
    { ...tillNine, deliveryDays: ['Thursday'] },
    'Mon 21, Thu 24',
    10,
  ],
  ['some hours to get ready', '10:00', { ...tillNine, minHrs: 3 }, 'Mon 21, Tue 22, Wed 23, Thu 24', 13],
  ['until midnight', '10:00', { ...tillNine, minHrs: 14 }, 'Mon 21, Tue 22, Wed 23, Thu 24', 24],
  ['over night', '20:15', { ...tillNine, minHrs: 10 }, 'Tue 22, Wed 23, Thu 24', 6],
  ['over night, without today', '20:15', { minHrs: 10 }, 'Tue 22, Wed 23, Thu 24', 6],
  ['two days and more', '23:00', { minHrs: 50 }, 'Thu 24', 1],
  ['nothing, as long as nobody has said how far ahead', '10:00', { maxDaysOfDelivery: undefined }, '', 0],
])('%s', (_, time, settings, days, firstHour) => {
  const schedule = { deliveryDays: everyDay, maxDaysOfDelivery: 3, minHrs: null, ...settings };
  const offered = deliveryDates(schedule, monday(time), timeZone);
  const names = offered.days.map(day => slotsIdOf(day, timeZone).replace(/ Dec| 2026/g, ''));
  expect(names.join(', ')).toBe(days);
  expect(offered.firstHour).toBe(firstHour);
});

it('goes by the calendar of the shop, not of the phone', () => {
  // It is still the 20th in London.
  const { days } = deliveryDates(
    { deliveryDays: ['Tuesday'], maxDaysOfDelivery: 7 },
    monday('03:00'),
    timeZone,
  );
  expect(days.map(day => day.toISOString())).toEqual(['2026-12-22T06:30:00.000Z']);
});

it.each([
  ['01:00 PM', 'a slot that begins when the order is ready', 13, true],
  ['01:30 PM', 'minutes do not count', 13.5, false],
  ['09:00 AM', 'too early', 13, false],
  ['04:00 PM', 'a full slot', 13, false],
  ['05:00 PM', 'one place left', 13, true],
  ['06:00 PM', 'one that the shop has closed', 13, false],
])('%s: %s', (start, _, firstHour, isOpen) => {
  const [today, tomorrow] = [monday('12:00'), new Date('2026-12-22T12:00:00+05:30')];
  const managed = {
    id: 'Mon Dec 21 2026',
    slots: [
      { start: '04:00 PM', end: '', active: true, orderLimit: 5, orderCreated: 5 },
      { start: '05:00 PM', end: '', active: true, orderLimit: 5, orderCreated: 4 },
      { start: '06:00 PM', end: '', active: false, orderLimit: 5, orderCreated: 0 },
    ],
  };
  const dates = { days: [today, tomorrow], firstHour };
  expect(isSlotOpen({ start, end: '' }, today, dates, [managed], timeZone)).toBe(isOpen);
  expect(isSlotOpen({ start, end: '' }, tomorrow, dates, [managed], timeZone)).toBe(true);
});
