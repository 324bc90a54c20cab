import { expect, it } from 'vitest';
import type { Order } from '../order/order.ts';
import { formatLongDate } from '../time/shop-day.ts';
import type { DeliverySettings } from './delivery-settings.ts';
import { canReschedule, getDeliveryMethods } from './delivery-methods.ts';

const timeZone = 'Asia/Kolkata';
const now = new Date('2026-12-20T20:00:00+05:30');
const storeAddress = { address: '21, Market Road' };
const schedule: Partial<DeliverySettings> = {
  isDeliverySchedule: true,
  deliveryDays: ['Monday'],
  maxDaysOfDelivery: 14,
  timeSchedules: [{ start: '09:00 AM', end: '12:00 PM' }],
};
const evening = { timeSchedules: [{ start: '06:00 PM', end: '09:00 PM' }] };
const noStandardDelivery = { isStoreDelivery: { isActive: false, estimatedTime: '' } };
const instant = (time: number) => ({ instantDelivery: { isActive: true, time } });

it.each<[string, Partial<DeliverySettings>, string | undefined, string]>([
  ['offers default delivery without settings', {}, undefined, 'default_delivery'],
  [
    'offers scheduled delivery and store pickup',
    { ...schedule, isStorePickup: true },
    '1:0:0',
    'delivery,pickup',
  ],
  ['offers no schedule without delivery days', { ...schedule, deliveryDays: [] }, '1:0:0', 'estimated'],
  [
    'offers nothing but pickup while deliveries are off',
    { ...schedule, ...noStandardDelivery, estimatedTime: '0:0:30', isStorePickup: true },
    '0:0:30',
    'pickup',
  ],
  [
    'offers instant delivery without the standard delivery',
    {
      ...{ ...schedule, ...evening, deliveryDays: ['Sunday'] },
      ...{ ...noStandardDelivery, ...instant(2), estimatedTime: '0:2:0' },
    },
    '0:2:0',
    'instant,estimated',
  ],
  [
    'offers nothing if only an instant delivery is on that takes too long',
    { ...noStandardDelivery, ...instant(2), estimatedTime: '1:0:0' },
    undefined,
    '',
  ],
  ['offers instant delivery if the estimate fits its time', instant(2), '0:2:0', 'instant,estimated'],
  ['offers no instant delivery if the estimate is longer', instant(1.9), '0:2:0', 'estimated'],
  [
    'offers scheduled and instant delivery together',
    { ...schedule, ...evening, ...instant(2), deliveryDays: ['Sunday'] },
    '0:0:30',
    'delivery,instant',
  ],
  [
    'offers no instant delivery on a day without deliveries',
    { ...schedule, ...instant(2) },
    '0:0:30',
    'delivery',
  ],
])('%s', (_, settings, estimatedTime, expected) =>
  expect(getDeliveryMethods(settings, { estimatedTime, storeAddress, now, timeZone }).methods.join()).toBe(
    expected,
  ),
);

it('offers no instant delivery on a day that staff have closed', () => {
  const slots = [{ start: '09:00 AM', end: '12:00 PM', active: false, orderLimit: 9, orderCreated: 0 }];
  const managedDays = [{ id: 'Sun Dec 20 2026', slots }];
  const context = { estimatedTime: '0:0:30', managedDays, now, timeZone };
  expect(getDeliveryMethods(instant(2), context).methods).toEqual(['estimated']);
});

it.each([
  [0.25, '15 mins'],
  [1, '60 mins'],
  [1.5, '1.5 hrs'],
])('formats %d hours as %s', (time, expected) => {
  const context = { estimatedTime: '0:0:1', storeAddress, now, timeZone };
  expect(getDeliveryMethods(instant(time), context).instantTime).toBe(expected);
});

it('calculates the expected day from the estimated time', () => {
  const settings = { isStoreDelivery: { isActive: true, estimatedTime: '1:2:30' } };
  const { expectedOn } = getDeliveryMethods(settings, { now, timeZone });
  expect(formatLongDate(expectedOn!, timeZone)).toBe('Monday, December 21');
});

it.each([
  [1, 'delivery', ['Monday, December 28']],
  [2, 'default_delivery', []],
])('offers no day that staff have closed: %d of 2', (count, method, expected) => {
  const slots = [{ start: '09:00 AM', end: '12:00 PM', active: false, orderLimit: 9, orderCreated: 0 }];
  const managedDays = ['Mon Dec 21 2026', 'Mon Dec 28 2026'].slice(0, count).map(id => ({ id, slots }));
  const settings = { ...schedule, isStoreDelivery: { isActive: true, estimatedTime: '1:0:0' } };
  const { methods, dates, expectedOn } = getDeliveryMethods(
    { ...settings, maxDaysOfDelivery: 8 },
    { estimatedTime: '1:0:0', managedDays, now, timeZone },
  );
  expect(methods).toEqual([method]);
  expect(dates.days.map(day => formatLongDate(day, timeZone))).toEqual(expected);
  // An estimate would promise one of the closed days.
  if (!expected.length) expect(expectedOn).toBeUndefined();
});

it.each([
  ['offers another delivery time for goods', [undefined, 'membership'], true],
  ['offers no delivery time for a membership or a subscription alone', ['membership', 'subscription'], false],
] as const)('%s', (_, orderTypes, expected) => {
  const products = orderTypes.map(orderType => ({ orderType })) as unknown as Order['products'];
  expect(canReschedule({ status: 'Confirmed', storePickupObj: {}, products })).toBe(expected);
});
