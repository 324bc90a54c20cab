import type { Appointment } from '#domain/appointment/appointment';
import { bookableDays } from '#domain/appointment/bookable-days';
import { buildBookingOffer } from '#domain/appointment/booking-offer';
import { builtInEnvironment } from '#domain/config/environment';
import type { AppointmentPlan, Product } from '#domain/product/product';
import type { Transaction } from '#backend/engine/store/transaction';
import { slugify, sortTimestamp } from './records.ts';
import { demoUsers } from './users.ts';

const MONDAY_TO_SATURDAY = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/** Builds a plan for the next two weeks, with the same slots on each day but Sunday. */
const buildPlan = (
  ...slots: (readonly [start: string, end: string, slotLimit: number])[]
): AppointmentPlan => ({
  maxDays: 14,
  schedules: MONDAY_TO_SATURDAY.map(day => ({
    day,
    active: true,
    schedule: slots.map(([start, end, slotLimit]) => ({ start, end, slotLimit })),
  })),
});

const fitting = buildPlan(
  ['10:00 AM', '10:30 AM', 2],
  ['11:00 AM', '11:30 AM', 2],
  ['01:00 PM', '01:30 PM', 0],
  ['04:00 PM', '04:30 PM', 1],
);
const shortMassage = buildPlan(['09:00 AM', '09:30 AM', 2], ['05:00 PM', '05:30 PM', 2]);
const longMassage = buildPlan(['10:00 AM', '11:00 AM', 1], ['03:00 PM', '04:00 PM', 1]);

/** The fields that make a product bookable, by product name. */
export const appointmentProducts: Readonly<Record<string, Partial<Product>>> = {
  'Fitting with our tailor': { productType: 'appointment', appointment: { schedules: { single: fitting } } },
  'Ayurvedic massage': {
    productType: 'appointment',
    appointment: {
      schedules: {
        variant: [
          { name: '30 minutes', ...shortMassage },
          { name: '60 minutes', ...longMassage },
        ],
      },
    },
  },
};

/** Oldest first. Each takes the first slot of a later day than the one before. */
const bookings = [
  { product: 'Fitting with our tailor', user: demoUsers.shopper, status: 'rejected' },
  { product: 'Fitting with our tailor', user: demoUsers.shopperWithLongName, status: 'accepted' },
  { product: 'Ayurvedic massage', user: demoUsers.shopper, status: 'accepted' },
] as const;

export async function demoAppointments(
  products: ReadonlyMap<string, Product>,
  tx: Transaction,
): Promise<Appointment[]> {
  const appointments: Appointment[] = [];
  for (const [index, { product: name, user, status }] of bookings.entries()) {
    const product = products.get(name)!;
    const { item, vendor, ...plan } = buildBookingOffer(slugify(name), product, product.priceList?.[0]);
    const { date, day, slots } = bookableDays(plan, tx.now, builtInEnvironment.timeZone)[index + 2]!;
    const { start, end } = slots[0]!;
    appointments.push({
      ...{ item, vendor, status },
      appointmentId: await tx.nextCounter('appointments'),
      schedule: { date, day, slot: { start, end } },
      user: { id: user.uid, name: user.name },
      createdAt: sortTimestamp(tx.now, (bookings.length - index) * 900),
    });
  }
  return appointments;
}
