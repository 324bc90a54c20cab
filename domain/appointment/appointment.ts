import type { Product } from '../product/product.ts';
import type { TimeSlot } from '../time/time-slot.ts';

/** A booked time slot of a product, appointments/{id}. */
export interface Appointment {
  /** The number shown to users. */
  appointmentId: number;
  item: AppointmentItem;
  /** `date` is "DD-MM-YYYY" in the shop's time zone, and `day` its English weekday name. */
  schedule: { date: string; day: string; slot: TimeSlot };
  /** The id is empty for the shop's own products. */
  vendor: { id: string };
  user: { id: string; name: string };
  /** Only accepted bookings count against a slot's limits. */
  status: 'accepted' | 'rejected';
  createdAt: Date;
}

/** A snapshot of the booked product. */
export interface AppointmentItem {
  id: string;
  /** Set if `id` is an option of this product. */
  parentId?: string;
  name: string;
  /** Null if it is agreed later. */
  price: number | null;
  coverPic?: Product['coverPic'];
  /** The `weight` of the price-list entry. */
  variant?: string;
}

/** What a client chooses. The server reads everything else from the product. */
export interface BookingRequest {
  /** Idempotency key: a request that repeats it books nothing more. */
  requestId: string;
  /** `price` is what the customer has been shown. It is only compared. */
  item: Pick<AppointmentItem, 'id' | 'parentId' | 'variant'> & Partial<Pick<AppointmentItem, 'price'>>;
  schedule: Pick<Appointment['schedule'], 'date' | 'slot'>;
}

/** An object: the price has changed, and nothing was booked. */
export type BookingResult = 'added' | 'not_available' | 'shop-closed' | Pick<AppointmentItem, 'price'>;
