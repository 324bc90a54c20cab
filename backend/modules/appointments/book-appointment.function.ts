import { z } from 'zod';
import type { Appointment, BookingRequest, BookingResult } from '#domain/appointment/appointment';
import { bookableDays, findOpenSlot, isOpenSlot, toIsoDate } from '#domain/appointment/bookable-days';
import { buildBookingOffer, type BookingOffer } from '#domain/appointment/booking-offer';
import { ApiError } from '#domain/cloud/api-error';
import type { FieldPath } from '#domain/cloud/document-types';
import { newestFirst, type WhereClause } from '#domain/cloud/query';
import { isSameSlot } from '#domain/delivery/delivery-slots';
import { withUserPrices } from '#domain/pricing/display-prices';
import type { PricingContext } from '#domain/pricing/pricing-context';
import { isAwaitingApproval } from '#domain/product/approval';
import type { AppointmentSlot } from '#domain/product/product';
import { readSettings } from '#domain/settings/read-settings';
import { acceptsOrders, isFeatureOn } from '#domain/settings/shop-offer';
import { toShopTime } from '#domain/time/shop-clock';
import type { TimeSlot } from '#domain/time/time-slot';
import { isShopper } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';
import { idSchema, textSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { loadPricingContext } from '../orders/checkout/order-settings.ts';

/** A booking is free, so this bounds how many places one account can occupy. */
const MAX_UPCOMING_BOOKINGS = 10;
/** Against booking again and again what staff have rejected. */
const dailyBookings = new SharedRateLimiter('appointments', 30, minutes(24 * 60));

const itemSchema = z.object({
  id: idSchema,
  parentId: idSchema.optional(),
  variant: textSchema.optional(),
});

/** Returns the times of a day that others have taken. Customers learn nothing else about their bookings. */
export const findFullTimes = callable({
  name: 'appointments-findFullTimes',
  allow: isShopper,
  input: z.object({ item: itemSchema, date: textSchema }),
  async run({ item, date }, { caller, backend: { store } }): Promise<TimeSlot[]> {
    const pricing = await loadPricingContext(caller.uid, new Date(), store);
    const offer = await loadOffer(item, pricing, store);
    const day = offer && bookableDays(offer, pricing.at, pricing.timeZone).find(day => day.date === date);
    if (!day) return [];
    const full = await listFullSlots(offer, date, day.slots.filter(isOpenSlot), store);
    return full.map(({ start, end }) => ({ start, end }));
  },
});

/** Counts a slot's bookings and adds the new one in the same transaction, so that no limit can be exceeded. */
export const bookAppointment = callable({
  name: 'appointments-bookAppointment',
  allow: isShopper,
  input: z.object({
    requestId: idSchema.max(40),
    item: itemSchema.extend({ price: z.number().nullish() }),
    schedule: z.object({ date: textSchema, slot: z.object({ start: textSchema, end: textSchema }) }),
  }),
  run: (request, { caller, backend: { store } }) => store.transaction(tx => book(request, caller.uid, tx)),
});

async function book(request: BookingRequest, uid: string, tx: Transaction): Promise<BookingResult> {
  const path = `appointments/${uid}-${request.requestId}` as const;
  if (await tx.read(path)) return 'added';
  if (!acceptsOrders(await readSettings(tx, 'settings/store'))) return 'shop-closed';

  const pricing = await loadPricingContext(uid, tx.now, tx);
  const offer = await loadOffer(request.item, pricing, tx);
  if (!offer) return 'not_available';
  const { price } = offer.item;
  if (request.item.price !== undefined && request.item.price !== price) return { price };
  const { date, slot } = request.schedule;
  const day = bookableDays(offer, tx.now, pricing.timeZone).find(day => day.date === date);
  const openSlot = day && findOpenSlot(day, slot);
  if (!openSlot || (await listFullSlots(offer, date, [openSlot], tx)).length) return 'not_available';

  if ((await countUpcoming(uid, pricing.timeZone, tx)) >= MAX_UPCOMING_BOOKINGS)
    throw new ApiError('too-many', 'Too many bookings');
  if (!(await dailyBookings.tryConsume(tx, uid))) throw new ApiError('too-many', 'Too many bookings');
  await tx.set(path, {
    item: offer.item,
    vendor: offer.vendor,
    schedule: { date, day: day.day, slot },
    appointmentId: await tx.nextCounter('appointments'),
    user: { id: uid, name: (await tx.read(`users/${uid}`))?.name ?? '' },
    status: 'accepted',
    createdAt: tx.now,
  } satisfies Appointment);
  return 'added';
}

type Reader = Pick<Transaction, 'read' | 'list'>;

interface Offer extends BookingOffer {
  /** The names under which the variant may have been booked. Empty for a product without variants. */
  variantNames: readonly string[];
}

/** Returns undefined if the product cannot be booked, or has no such variant. */
async function loadOffer(
  { id, parentId, variant }: BookingRequest['item'],
  pricing: PricingContext,
  reader: Reader,
): Promise<Offer | undefined> {
  const stored = await reader.read(parentId ? `products/${parentId}/options/${id}` : `products/${id}`);
  const baseProduct = parentId ? await reader.read(`products/${parentId}`) : stored;
  if (stored?.productType !== 'appointment' || !baseProduct) return undefined;
  if ([stored, baseProduct].some(({ status }) => status === false)) return undefined;
  if (stored.vendorDisabled || isAwaitingApproval(stored)) return undefined;
  const { product } = withUserPrices(stored, pricing);
  if (!product.isPriceList) return { ...buildBookingOffer(id, product), variantNames: [] };
  const find = (name: string | undefined) => product.priceList?.find(({ weight }) => weight === name);
  const entry = find(variant);
  if (!entry) return undefined;
  // Another variant may have got an earlier name of this one.
  const formerNames = (entry.formerNames ?? []).filter(name => !find(name));
  return { ...buildBookingOffer(id, product, entry), variantNames: [entry.weight, ...formerNames] };
}

type AppointmentFilter = WhereClause<FieldPath<Appointment>>;

/** Returns the slots of a day in which the product or its vendor takes no more bookings. */
async function listFullSlots(
  { item, vendor, variantNames }: Offer,
  date: string,
  slots: readonly AppointmentSlot[],
  reader: Reader,
): Promise<AppointmentSlot[]> {
  const sameItem: AppointmentFilter[] = [['item.id', '==', item.id]];
  if (item.parentId) sameItem.push(['item.parentId', '==', item.parentId]);
  if (variantNames.length) sameItem.push(['item.variant', 'in', variantNames]);
  const bookings = await listAccepted(sameItem, date, reader);
  const vendorLimit = await findVendorLimit(vendor.id, reader);
  const vendorBookings = vendorLimit
    ? await listAccepted([['vendor.id', '==', vendor.id]], date, reader)
    : [];
  const count = (rows: readonly Appointment[], slot: AppointmentSlot) =>
    rows.filter(({ schedule }) => isSameSlot(schedule.slot, slot)).length;
  return slots.filter(
    slot =>
      count(bookings, slot) >= (slot.slotLimit ?? 0) ||
      (!!vendorLimit && count(vendorBookings, slot) >= vendorLimit),
  );
}

async function findVendorLimit(vendorId: string, reader: Reader): Promise<number | undefined> {
  if (!vendorId || !(await isFeatureOn('multiVendor', reader))) return undefined;
  return (await reader.read(`features/multiVendor/vendors/${vendorId}`))?.appointmentSlotLimit;
}

const listAccepted = (
  filters: readonly AppointmentFilter[],
  date: string,
  reader: Reader,
): Promise<Appointment[]> =>
  reader.list('appointments', {
    where: [...filters, ['schedule.date', '==', date], ['status', '==', 'accepted']],
  });

/** Counts the customer's accepted bookings from today on. More than the daily limit cannot matter. */
async function countUpcoming(uid: string, timeZone: string, tx: Transaction): Promise<number> {
  const latest = await tx.list('appointments', {
    where: [
      ['user.id', '==', uid],
      ['status', '==', 'accepted'],
    ],
    ...newestFirst('createdAt'),
    limit: 100,
  });
  const today = toShopTime(tx.now, timeZone).day;
  return latest.filter(({ schedule }) => toIsoDate(schedule.date) >= today).length;
}
