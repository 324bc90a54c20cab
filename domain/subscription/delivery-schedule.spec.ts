import { expect, it } from 'vitest';
import type { DeliverySettings } from '../delivery/delivery-settings.ts';
import { weekdays } from '../time/weekdays.ts';
import { rescheduleNext, scheduleDeliveries } from './delivery-schedule.ts';
import { createPlan, type PlanChoices } from './subscription-plan.ts';

const daily = { type: 'daily', length: 2, qtyPerDay: 3 } as const;

const exceptSunday = { deliveryDays: weekdays.filter(day => day !== 'Sunday') };

it.each<
  [string, PlanChoices, at: string, timeZone: string, days: string[], delivery?: Partial<DeliverySettings>]
>([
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
    'on the last day of a month that lacks the date',
    { type: 'monthly', length: 3, qtyPerDay: 1, deliveryDates: ['31'] },
    '2027-01-04T06:00Z',
    'Asia/Kolkata',
    ['2027-01-31', '2027-02-28', '2027-03-31'],
  ],
  [
    'for each of the dates that a month lacks',
    { type: 'monthly', length: 2, qtyPerDay: 1, deliveryDates: ['28', '30'] },
    '2027-02-04T06:00Z',
    'Asia/Kolkata',
    ['2027-02-28', '2027-03-01', '2027-03-28', '2027-03-30'],
  ],
  [
    'on the next day if the shop does not deliver',
    { ...daily, length: 3 },
    '2027-01-08T06:00Z',
    'Asia/Kolkata',
    ['2027-01-09', '2027-01-11', '2027-01-12'],
    exceptSunday,
  ],
  [
    'on separate days if several move to the same one',
    { type: 'monthly', length: 1, qtyPerDay: 1, deliveryDates: ['10', '11'] },
    '2027-01-08T06:00Z',
    'Asia/Kolkata',
    ['2027-01-11', '2027-01-12'],
    exceptSunday,
  ],
  [
    'on every day while the schedule is off',
    daily,
    '2027-01-08T06:00Z',
    'Asia/Kolkata',
    ['2027-01-09', '2027-01-10'],
    { ...exceptSunday, isDeliverySchedule: false },
  ],
  [
    'on every day if the stored days are unknown names',
    daily,
    '2027-01-08T06:00Z',
    'Asia/Kolkata',
    ['2027-01-09', '2027-01-10'],
    { deliveryDays: ['Sonntag'] },
  ],
])('schedules deliveries %s', (_, choices, at, timeZone, days, delivery = {}) => {
  expect(scheduleDeliveries(createPlan(choices), new Date(at), delivery, timeZone)).toEqual(days);
});

it.each<[string, deliveryDays: string[], days: string[]]>([
  ['keeps the days', ['Saturday', 'Sunday', 'Monday'], ['09', '10', '11', '18']],
  ['moves it to the first free day', ['Saturday', 'Monday', 'Tuesday'], ['09', '11', '12', '18']],
  ['moves the following ones, too, if they come next', ['Saturday', 'Friday'], ['09', '15', '16', '18']],
])('when the delivery days have changed, %s', (_, deliveryDays, days) => {
  // 10 January 2027 is a Sunday.
  const ordersAt = ['09', '10', '11', '18'].map(date => `2027-01-${date}`);
  const subscription = { ordersAt, orderCreated: 2, qtyPerDay: 2 };
  const { ordersAt: moved } = rescheduleNext(subscription, { deliveryDays });
  expect(moved.map(day => day.slice(-2))).toEqual(days);
});
