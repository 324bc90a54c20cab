import { expect, it } from 'vitest';
import { formatLongDate } from '../time/shop-day.ts';
import type { DeliverySettings } from './delivery-settings.ts';
import { getDeliveryMethods } from './delivery-methods.ts';

const timeZone = 'Asia/Kolkata';
const now = new Date('2026-12-20T20:00:00+05:30');
const storeAddress = { address: '21, Market Road' };
const schedule: Partial<DeliverySettings> = {
  isDeliverySchedule: true,
  deliveryDays: ['Monday'],
  maxDaysOfDelivery: 14,
  timeSchedules: [{ start: '09:00 AM', end: '12:00 PM' }],
};
const instant = (time: number) => ({ instantDelivery: { isActive: true, time } });

it.each<[string, Partial<DeliverySettings>, string | undefined, string]>([
  ['a shop that has settled nothing brings it', {}, undefined, 'default_delivery'],
  ['days and slots, or the store', { ...schedule, isStorePickup: true }, '1:0:0', 'delivery,pickup'],
  ['no slots without days', { ...schedule, deliveryDays: [] }, '1:0:0', 'estimated'],
  [
    'no slots while the shop brings nothing itself',
    { ...schedule, isStoreDelivery: { isActive: false, estimatedTime: '' } },
    undefined,
    '',
  ],
  ['within the time that the order takes', instant(2), '0:2:0', 'instant,estimated'],
  ['not sooner', instant(1.9), '0:2:0', 'estimated'],
  ['days and slots beside it', { ...schedule, ...instant(2) }, '0:0:30', 'delivery,instant'],
])('%s', (_, settings, estimatedTime, ways) =>
  expect(getDeliveryMethods(settings, { estimatedTime, storeAddress, now, timeZone }).ways.join()).toBe(ways),
);

it.each([
  [0.25, '15 mins'],
  [1, '60 mins'],
  [1.5, '1.5 hrs'],
])('%d hours are %s', (time, words) => {
  const situation = { estimatedTime: '0:0:1', storeAddress, now, timeZone };
  expect(getDeliveryMethods(instant(time), situation).instantTime).toBe(words);
});

it('promises the day on which the time is over', () => {
  const settings = { isStoreDelivery: { isActive: true, estimatedTime: '1:2:30' } };
  const { expectedOn } = getDeliveryMethods(settings, { now, timeZone });
  expect(formatLongDate(expectedOn!, timeZone)).toBe('Monday, December 21');
});
