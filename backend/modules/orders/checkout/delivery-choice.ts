import { isSameSlot, isSlotOpen, slotsDocumentId } from '#domain/delivery/delivery-slots';
import {
  getDeliveryMethods,
  needsDeliveryTime,
  type DeliveryMethods,
} from '#domain/delivery/delivery-methods';
import type { Order } from '#domain/order/order';
import { formatLongDate } from '#domain/time/shop-day';
import type { Transaction } from '#backend/engine/store/transaction';
import type { StoredQuote } from './quotes.ts';
import { rejectOrder } from './reject-order.ts';
import type { OrderSettings } from './order-settings.ts';

type DeliveryFields = Pick<
  Order,
  'storePickupObj' | 'instantDelivery' | 'scheduledDate' | 'scheduledTime' | 'estimatedDeliveryTime'
>;

type Schedule = Pick<Order, 'scheduledDate' | 'scheduledTime'>;

/** Validates the customer's delivery method and time against the settings, and returns the order's delivery fields. */
export async function resolveDelivery(
  submitted: DeliveryFields,
  { delivery, store }: OrderSettings,
  { quote, at }: StoredQuote,
  timeZone: string,
  tx: Transaction,
): Promise<DeliveryFields & { pickupCharges?: number; needsSchedule: boolean }> {
  const { storeAddress } = store;
  const estimatedTime = quote.delivery.estimatedDeliveryTime;
  const isInstant = submitted.instantDelivery?.selected === true;
  // A chosen day is checked on its own. A missing one is missed only if there was any to choose.
  const isMissing = delivery.isDeliveryScheduleMandatory && !submitted.scheduledDate;
  const managedDays = isMissing || isInstant ? await tx.list('features/delivery/manageSlots') : [];
  const methodsAt = (now: Date) =>
    getDeliveryMethods(delivery, { estimatedTime, storeAddress, managedDays, now, timeZone });
  const { methods, dates, slots, isScheduleMandatory, instantTime, pickupCharges } = methodsAt(tx.now);
  const isPickup = submitted.storePickupObj?.storeAddress !== undefined;
  if (isPickup && (isInstant || !methods.includes('pickup'))) rejectOrder('order-changed');
  if (isInstant && !methods.includes('instant')) rejectOrder('delivery-time-taken');
  const hasGoods = needsDeliveryTime(quote.products);
  const isScheduled = methods.includes('delivery') && !isPickup && !isInstant && hasGoods;

  // Use the time of the quote, because the customer saw the estimated date together with the price.
  const { expectedOn } = methodsAt(at);
  return {
    ...(isPickup && { pickupCharges }),
    needsSchedule: isScheduleMandatory && isScheduled,
    storePickupObj: isPickup ? { storeAddress: { ...storeAddress }, charges: pickupCharges } : {},
    instantDelivery: isInstant && hasGoods ? { selected: true, time: instantTime } : { selected: false },
    estimatedDeliveryTime:
      submitted.estimatedDeliveryTime && expectedOn && hasGoods ? formatLongDate(expectedOn, timeZone) : '',
    ...(await resolveSchedule(submitted, { dates, slots }, timeZone, tx)),
  };
}

/** Validates the requested day and slot against those on offer, and returns them as they are stored. */
export async function resolveSchedule(
  { scheduledDate, scheduledTime }: Schedule,
  { dates, slots }: Pick<DeliveryMethods, 'dates' | 'slots'>,
  timeZone: string,
  tx: Transaction,
): Promise<Schedule> {
  if (!scheduledDate) return { scheduledDate: '', scheduledTime: '' };
  // Auto-confirmed orders send the date as a string.
  const requestedDate = new Date(scheduledDate);
  if (Number.isNaN(requestedDate.getTime())) rejectOrder('order-changed');
  const id = slotsDocumentId(requestedDate, timeZone);
  const day = dates.days.find(day => slotsDocumentId(day, timeZone) === id);
  const slot = scheduledTime && slots.find(slot => isSameSlot(slot, scheduledTime));
  if (!day || slot === undefined) return rejectOrder('delivery-time-taken');
  const daySlots = await tx.read(`features/delivery/manageSlots/${id}`);
  const managed = daySlots ? [daySlots] : [];
  // An order at any time of the day needs one that is open, too.
  if (!(slot ? [slot] : slots).some(wanted => isSlotOpen(wanted, day, dates, managed, timeZone)))
    rejectOrder('delivery-time-taken');
  return { scheduledDate: day, scheduledTime: slot };
}
