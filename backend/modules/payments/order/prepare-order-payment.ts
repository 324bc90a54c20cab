import { isDeepStrictEqual } from 'node:util';
import { scheduledDates } from '#domain/delivery/delivery-dates';
import type { WithId } from '#domain/cloud/values';
import { canReschedule, getDeliveryMethods } from '#domain/delivery/delivery-methods';
import type { DeliverySettings } from '#domain/delivery/delivery-settings';
import { withOpenDays } from '#domain/delivery/delivery-slots';
import { isReleasedByFailedPayment } from '#domain/order/failed-payment';
import { isStorePickup } from '#domain/order/destination';
import type { DeliveryPromise, Order, PaymentMode } from '#domain/order/order';
import { isPayable } from '#domain/order/order-balance';
import { needsNewTime } from '#domain/order/order-obstacles';
import { canPayInParts } from '#domain/payment/cash-on-delivery';
import type { OrderPaymentChoices, OrderPurpose } from '#domain/payment/payment-attempt';
import { calculateTerms, remainingAmount } from '#domain/payment/payment-terms';
import { isGateway, isPaidByProof, surchargeOf } from '#domain/payment/surcharge';
import { maxShares, releasesLockedShares } from '#domain/payment/wallet-shares';
import { deliveryTerms } from '#domain/pricing/delivery-charge';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import { formatLongDate } from '#domain/time/shop-day';
import type { Transaction } from '#backend/engine/store/transaction';
import { resolveSchedule } from '../../orders/checkout/delivery-choice.ts';
import { loadOrderSettings, loadPricingContext } from '../../orders/checkout/order-settings.ts';
import { rejectOrder } from '../../orders/checkout/reject-order.ts';
import { ROUNDING_TOLERANCE } from '../../orders/checkout/verify-total.ts';
import { readShopNow } from '../../orders/read-shop-now.ts';
import { findReservationIssue } from '../../orders/reserve-again.ts';
import { rejectPayment } from '../reject-payment.ts';
import { checkOffer } from './check-offer.ts';

export type PreparedPayment = Pick<OrderPurpose, 'terms' | 'schedule'>;

/**
 * Recalculates the terms of a payment from the stored order, the settings and the customer's choices. Throws if the
 * order cannot be paid in this way, or if the total is not the one that the customer saw. Changes nothing in the order.
 */
export async function prepareOrderPayment(
  order: WithId<Order>,
  choices: OrderPaymentChoices,
  mode: PaymentMode,
  tx: Transaction,
): Promise<PreparedPayment> {
  if (!isPayable(order)) rejectPayment('not-payable');
  await checkOffer(order, tx);
  const issue = await findReservationIssue(order, tx.now, tx);
  if (issue) rejectOrder(issue);
  const info = await readSettings(tx, 'payment/info');
  const isPartial = isGateway(mode) && choices.partialPayment?.status === true;
  if (isPartial && !canPayInParts(order, info)) rejectPayment('mode-not-offered');

  const shares = {
    walletAmount: roundMoney(choices.walletAmount ?? 0),
    cashbackAmount: roundMoney(choices.cashbackAmount ?? 0),
  };
  const user = await tx.read(`users/${order.userId}`);
  const limits = await readSettings(tx, 'settings/wallet');
  const max = maxShares(order, user?.wallet ?? {}, limits);
  const isCovered = shares.walletAmount <= max.walletAmount && shares.cashbackAmount <= max.cashbackAmount;
  if (!isCovered || remainingAmount(order, shares) < 0 || releasesLockedShares(order, shares))
    rejectOrder('order-changed');

  const surcharge = isGateway(mode)
    ? surchargeOf(mode, await tx.read(`payment/${mode}`))
    : mode === 'cash'
      ? info.extraCharge
      : undefined;
  const terms = calculateTerms(order, { ...shares, isPartial, surcharge }, info);
  if (Math.abs(terms.totalAmountToPaid - choices.totalAmountToPaid) >= ROUNDING_TOLERANCE)
    rejectOrder('order-changed');
  const schedule = await resolveNewSchedule(order, choices, mode, tx);
  return { terms, schedule };
}

/** A failed payment gives up the slot. */
const hasLostSlot = (order: Order): boolean =>
  isReleasedByFailedPayment(order) && !!order.scheduledDate && !isStorePickup(order);

/**
 * Returns undefined if the order keeps its delivery time. Throws if the time is no longer available and the customer can choose
 * another.
 */
async function resolveNewSchedule(
  order: Order,
  { scheduledDate = '', scheduledTime = '' }: OrderPaymentChoices,
  mode: PaymentMode,
  tx: Transaction,
): Promise<Partial<DeliveryPromise> | undefined> {
  const isSameDay = new Date(scheduledDate).getTime() === new Date(order.scheduledDate).getTime();
  const isSameSlot = !scheduledTime || isDeepStrictEqual(scheduledTime, order.scheduledTime);
  const isUnchanged = !scheduledDate || (isSameDay && isSameSlot) || !canReschedule(order);
  // Money that was sent outside the app is accepted even if the time is full or over. Staff find the order marked.
  if (isUnchanged && isPaidByProof(mode)) return undefined;
  const isBroken = needsNewTime(order, await readShopNow(order, tx));
  if (isUnchanged && !isBroken && !hasLostSlot(order)) return undefined;

  const { timeZone } = await loadPricingContext(order.userId, tx.now, tx);
  const timesOf = (settings: Partial<DeliverySettings>) => ({
    dates: scheduledDates(settings, tx.now, timeZone),
    slots: settings.timeSchedules ?? [],
  });
  const offered = timesOf(await readSettings(tx, 'features/delivery'));
  if (!isUnchanged) {
    const chosen = await resolveSchedule({ scheduledDate, scheduledTime }, offered, timeZone, tx);
    return { ...chosen, instantDelivery: { selected: false }, estimatedDeliveryTime: '' };
  }
  // The payment page offers the times of the standard delivery, but the order's own option can have others.
  const { delivery } = await loadOrderSettings(tx, order.deliveryOption);
  if (isBroken) {
    const managed = await tx.list('features/delivery/manageSlots');
    const { days } = withOpenDays(offered.dates, offered.slots, managed, timeZone);
    return days.length ? rejectOrder('delivery-time-taken') : renewPromise(order, delivery, timeZone, tx);
  }
  // The customer could not choose another time.
  if (!offered.dates.days.length) return undefined;
  return resolveSchedule(order, timesOf(delivery), timeZone, tx);
}

/** Replaces a promise that the shop cannot keep by the day on which it would deliver a new order, if it names one. */
function renewPromise(
  { address, products }: Order,
  delivery: Partial<DeliverySettings>,
  timeZone: string,
  { now }: Transaction,
): DeliveryPromise {
  const { estimatedTime } = deliveryTerms(delivery, address.pincode, products);
  const { methods, expectedOn } = getDeliveryMethods(delivery, { estimatedTime, now, timeZone });
  const isEstimated = methods.includes('estimated') || methods.includes('default_delivery');
  return {
    scheduledDate: '',
    scheduledTime: '',
    instantDelivery: { selected: false },
    estimatedDeliveryTime: isEstimated && expectedOn ? formatLongDate(expectedOn, timeZone) : '',
  };
}
