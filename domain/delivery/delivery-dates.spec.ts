import { expect, it } from 'vitest';
import { deliveryDates } from './delivery-dates.ts';
import { isSlotOpen, slotsDocumentId } from './delivery-slots.ts';

const timeZone = 'Asia/Kolkata';
const everyDay = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];
/** 21 December 2026 is a Monday. */
const monday = (time: string) => new Date(`2026-12-21T${time}:00+05:30`);
const sameDayUntil9pm = { allowSameDayDelivery: true, lastDeliveryTime: '09:00 PM' };

it.each([
  ['starts tomorrow by default', '10:00', {}, 'Tue 22, Wed 23, Thu 24', 0],
  [
    'includes today before the same-day cutoff',
    '20:59',
    sameDayUntil9pm,
    'Mon 21, Tue 22, Wed 23, Thu 24',
    20,
  ],
  ['excludes today from the cutoff on', '21:00', sameDayUntil9pm, 'Tue 22, Wed 23, Thu 24', 0],
  [
    'excludes today if it is not a delivery day',
    '10:00',
    { ...sameDayUntil9pm, deliveryDays: ['Thursday'] },
    'Thu 24',
    0,
  ],
  [
    'adds the preparation time',
    '10:00',
    { ...sameDayUntil9pm, minHrs: 3 },
    'Mon 21, Tue 22, Wed 23, Thu 24',
    13,
  ],
  [
    'keeps today if preparation ends at midnight',
    '10:00',
    { ...sameDayUntil9pm, minHrs: 14 },
    'Mon 21, Tue 22, Wed 23, Thu 24',
    24,
  ],
  [
    'skips today if preparation runs overnight',
    '20:15',
    { ...sameDayUntil9pm, minHrs: 10 },
    'Tue 22, Wed 23, Thu 24',
    6,
  ],
  ['prepares overnight without same-day delivery', '20:15', { minHrs: 10 }, 'Tue 22, Wed 23, Thu 24', 6],
  ['skips several days for a long preparation', '23:00', { minHrs: 50 }, 'Thu 24', 1],
  ['offers no days without maxDaysOfDelivery', '10:00', { maxDaysOfDelivery: undefined }, '', 0],
])('%s', (_, time, settings, days, firstHour) => {
  const schedule = { deliveryDays: everyDay, maxDaysOfDelivery: 3, minHrs: null, ...settings };
  const offered = deliveryDates(schedule, monday(time), timeZone);
  const names = offered.days.map(day => slotsDocumentId(day, timeZone).replace(/ Dec| 2026/g, ''));
  expect(names.join(', ')).toBe(days);
  expect(offered.firstHour).toBe(firstHour);
});

it("uses the shop's time zone, not the device's", () => {
  // It is still the 20th in London.
  const { days } = deliveryDates(
    { deliveryDays: ['Tuesday'], maxDaysOfDelivery: 7 },
    monday('03:00'),
    timeZone,
  );
  expect(days.map(day => day.toISOString())).toEqual(['2026-12-22T06:30:00.000Z']);
});

it.each([
  ['01:00 PM', 'open if it starts when the order is ready', 13, true],
  ['01:30 PM', 'only the start hour is compared', 13.5, false],
  ['09:00 AM', 'closed if too early', 13, false],
  ['04:00 PM', 'closed if full', 13, false],
  ['05:00 PM', 'open with capacity for one more order', 13, true],
  ['06:00 PM', 'closed if deactivated', 13, false],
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
