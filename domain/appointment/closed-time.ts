import { isSameSlot } from '../delivery/delivery-slots.ts';
import { findPack } from '../product/find-pack.ts';
import type { Product } from '../product/product.ts';
import { endOfSlot } from '../time/end-of-slot.ts';
import { fromShopTime } from '../time/shop-clock.ts';
import type { Appointment } from './appointment.ts';
import { toIsoDate } from './bookable-days.ts';
import { buildBookingOffer } from './booking-offer.ts';

/** Whether the appointment still has to take place. */
export function isUpcoming(
  { status, schedule }: Pick<Appointment, 'status' | 'schedule'>,
  now: Date,
  timeZone: string,
): boolean {
  const day = fromShopTime(toIsoDate(schedule.date), '12:00', timeZone);
  return status === 'accepted' && endOfSlot(day, schedule.slot, timeZone) > now;
}

/** Why an appointment cannot take place as booked. "vendorInactive": staff have switched off the vendor who offers it. */
export type AppointmentObstacle = 'closed' | 'vendorInactive';

export function findAppointmentObstacle(
  booking: Appointment,
  product: Product,
): AppointmentObstacle | undefined {
  if (product.vendorDisabled) return 'vendorInactive';
  return isBookedTimeClosed(booking, product) ? 'closed' : undefined;
}

/**
 * Whether the shop takes no more bookings at the time of an appointment, because staff have changed the product's schedule
 * since.
 */
function isBookedTimeClosed({ item, schedule }: Appointment, product: Product): boolean {
  const entry = item.variant ? findPack(product, item.variant) : undefined;
  if (item.variant && !entry) return false;
  const day = buildBookingOffer(item.id, product, entry).schedules.find(({ day }) => day === schedule.day);
  return !day?.active || !day.schedule?.some(slot => isSameSlot(slot, schedule.slot) && !!slot.slotLimit);
}
