import { expect, it } from 'vitest';
import { scheduleDeliveries } from './delivery-schedule.ts';
import { createPlan, type PlanChoices } from './subscription-plan.ts';

const daily = { type: 'daily', length: 2, qtyPerDay: 3 } as const;

it.each<[string, PlanChoices, at: string, timeZone: string, days: string[]]>([
  ['tomorrow when bought at 19:59', daily, '2027-01-04T14:29Z', 'Asia/Kolkata', ['2027-01-05', '2027-01-06']],
  ['a day later from 20:00', daily, '2027-01-04T14:30Z', 'Asia/Kolkata', ['2027-01-06', '2027-01-07']],
  ['by the shop’s date', daily, '2027-01-04T19:00Z', 'Asia/Kolkata', ['2027-01-06', '2027-01-07']],
  ['across a clock change', daily, '2027-03-13T17:00Z', 'America/New_York', ['2027-03-14', '2027-03-15']],
  [
    'on the chosen weekdays',
    { type: 'weekly', length: 2, qtyPerDay: 2, deliveryDays: ['Monday', 'Thursday'] },
    '2027-01-04T06:00Z',
    'Asia/Kolkata',
    ['2027-01-07', '2027-01-11', '2027-01-14', '2027-01-18'],
  ],
  [
    'only in months that have the date',
    { type: 'monthly', length: 3, qtyPerDay: 1, deliveryDates: ['31'] },
    '2027-01-04T06:00Z',
    'Asia/Kolkata',
    ['2027-01-31', '2027-03-31', '2027-05-31'],
  ],
])('schedules deliveries %s', (_, choices, at, timeZone, days) => {
  expect(scheduleDeliveries(createPlan(choices), new Date(at), timeZone)).toEqual(days);
});
