import { isSameSlot, isSlotOpen, slotsIdOf } from '#domain/delivery/delivery-slots';
import type { DayOfSlots } from '#domain/delivery/delivery-settings';
import { getDeliveryMethods } from '#domain/delivery/delivery-methods';
import type { Order } from '#domain/order/order';
import { formatLongDate } from '#domain/time/shop-day';
import type { Transaction } from '#backend/engine/store/transaction';
import type { StoredQuote } from './quotes.ts';
import { rejectOrder } from './reject-order.ts';
import type { OrderSettings } from './order-settings.ts';

type Choice = Pick<
  Order,
  'storePickupObj' | 'instantDelivery' | 'scheduledDate' | 'scheduledTime' | 'estimatedDeliveryTime'
>;

type Schedule = Pick<Order, 'scheduledDate' | 'scheduledTime'>;

/** How the shopper wants to get it, as far as the shop offers that. */
export async function resolveDelivery(
  sent: Choice,
  { delivery, store }: OrderSettings,
  { quote, at }: StoredQuote,
  timeZone: string,
  tx: Transaction,
): Promise<Choice & { pickupCharges?: number }> {
  const { storeAddress } = store;
  const estimatedTime = quote.delivery.estimatedDeliveryTime;
  const offered = (now: Date) => getDeliveryMethods(delivery, { estimatedTime, storeAddress, now, timeZone });
  const { ways, dates, slots, instantTime, pickupCharges } = offered(tx.now);
  const isPickup = sent.storePickupObj?.storeAddress !== undefined;
  const isInstant = sent.instantDelivery?.selected === true;
  if ((isPickup && !ways.includes('pickup')) || (isInstant && (isPickup || !ways.includes('instant'))))
    rejectOrder('order-changed');

  // What the shopper was promised was reckoned together with the price.
  const { expectedOn } = offered(at);
  return {
    ...(isPickup && { pickupCharges }),
    storePickupObj: isPickup ? { storeAddress: { ...storeAddress }, charges: pickupCharges } : {},
    instantDelivery: isInstant ? { selected: true, time: instantTime } : { selected: false },
    estimatedDeliveryTime:
      sent.estimatedDeliveryTime && expectedOn ? formatLongDate(expectedOn, timeZone) : '',
    ...(await schedule(sent)),
  };

  async function schedule({ scheduledDate, scheduledTime }: Choice): Promise<Schedule> {
    if (!scheduledDate) return { scheduledDate: '', scheduledTime: '' };
    // Orders that are paid at once bring it as a text.
    const asked = new Date(scheduledDate);
    if (Number.isNaN(asked.getTime())) rejectOrder('order-changed');
    const id = slotsIdOf(asked, timeZone);
    const day = dates.days.find(day => slotsIdOf(day, timeZone) === id);
    const slot = scheduledTime && slots.find(slot => isSameSlot(slot, scheduledTime));
    if (!day || slot === undefined) return rejectOrder('delivery-time-taken');
    const managed = await tx.read<DayOfSlots>(`features/delivery/manageSlots/${id}`);
    if (slot && !isSlotOpen(slot, day, dates, managed ? [managed] : [], timeZone))
      rejectOrder('delivery-time-taken');
    return { scheduledDate: day, scheduledTime: slot };
  }
}
