import type { AppointmentPlan, PriceListEntry, Product } from '../product/product.ts';
import type { Appointment } from './appointment.ts';

export type BookingOffer = Pick<Appointment, 'item' | 'vendor'> & AppointmentPlan;

/** Returns what is booked and when it can be. Pass the product and its entry with the user's prices applied. */
export function buildBookingOffer(id: string, product: Product, entry?: PriceListEntry): BookingOffer {
  const { single, variant = [] } = product.appointment?.schedules ?? {};
  const plan = entry ? variant.find(({ name }) => name === entry.weight) : single;
  const { prodName: name, coverPic, ptype, parentId } = product;
  const price = entry
    ? (entry.discountedPrice ?? entry.price)
    : (product.discountedPrice ?? product.prodPrice);
  return {
    item: {
      id,
      name,
      price: price ?? null,
      ...(coverPic && { coverPic }),
      ...(ptype === 'child' && parentId && { parentId }),
      ...(entry && { variant: entry.weight }),
    },
    vendor: { id: product.vendorId ?? '' },
    maxDays: plan?.maxDays ?? 0,
    schedules: plan?.schedules ?? [],
  };
}
