import { expect, it } from 'vitest';
import type { AppointmentSlot, Product } from '../product/product.ts';
import type { Appointment } from './appointment.ts';
import { findAppointmentObstacle, isUpcoming } from './closed-time.ts';

const slot = { start: '10:00 AM', end: '11:00 AM' };
const booking = {
  item: { id: 'massage', name: 'Massage', price: 1 },
  schedule: { date: '28-12-2026', day: 'Monday', slot },
  status: 'accepted',
} as Appointment;
const plan = (schedule: AppointmentSlot[], active = true) => ({
  maxDays: 7,
  schedules: [{ day: 'Monday', active, schedule }],
});
const open = plan([{ ...slot, slotLimit: 1 }]);

it.each<[string, object, variant: string | undefined, isClosed: boolean]>([
  ['an open slot', { single: open }, undefined, false],
  ['a slot that takes nobody now', { single: plan([{ ...slot, slotLimit: 0 }]) }, undefined, true],
  ['a slot that was taken out', { single: plan([]) }, undefined, true],
  [
    'a weekday that was switched off',
    { single: { ...plan([{ ...slot, slotLimit: 1 }], false) } },
    undefined,
    true,
  ],
  ['the open slot of a variant that was renamed', { variant: [{ name: 'Long', ...open }] }, 'Longer', false],
  ['a variant that is gone', { single: plan([]) }, 'Short', false],
])('compares an appointment with %s', (_, schedules, variant, isClosed) => {
  const priceList = [{ weight: 'Long', formerNames: ['Longer'], price: 1 }];
  const product = { prodName: 'Massage', priceList, appointment: { schedules } } as unknown as Product;
  const item = { ...booking.item, ...(variant && { variant }) };
  const obstacleWith = (fields: object) =>
    findAppointmentObstacle({ ...booking, item }, { ...product, ...fields });
  expect(obstacleWith({})).toBe(isClosed ? 'closed' : undefined);
  expect(obstacleWith({ vendorDisabled: true })).toBe('vendorInactive');
});

it.each([
  ['2026-12-28T10:59+05:30', 'accepted', true],
  ['2026-12-28T11:00+05:30', 'accepted', false],
  ['2026-12-28T09:00+05:30', 'rejected', false],
] as const)('at %s, finds an appointment that is %s upcoming: %s', (at, status, expected) =>
  expect(isUpcoming({ ...booking, status }, new Date(at), 'Asia/Kolkata')).toBe(expected),
);
