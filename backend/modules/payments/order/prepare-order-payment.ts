import { isDeepStrictEqual } from 'node:util';
import type { WithId } from '#domain/cloud/values';
import type { DeliveryPromise, Order, PaymentMode } from '#domain/order/order';
import { isPayable } from '#domain/order/order-balance';
import { findNewDeliveryTime } from '#domain/order/new-delivery-time';
import { findBrokenPromise } from '#domain/order/order-obstacles';
import { canPayInParts } from '#domain/payment/cash-on-delivery';
import type { OrderPaymentChoices, OrderPurpose } from '#domain/payment/payment-attempt';
import { calculateTerms, remainingAmount } from '#domain/payment/payment-terms';
import { isGateway, isPaidByProof, surchargeOf } from '#domain/payment/surcharge';
import { maxShares, releasesLockedShares } from '#domain/payment/wallet-shares';
import { roundMoney } from '#domain/pricing/round-money';
import { readDeliverySettings, readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { resolveSchedule } from '../../orders/checkout/delivery-choice.ts';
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
  const isUnchanged = !scheduledDate || (isSameDay && isSameSlot);
  const shop = await readShopNow(order, tx);
  // Money that was sent outside the app is accepted even if the time is full or over. Staff find the order marked.
  if (isUnchanged && (isPaidByProof(mode) || !findBrokenPromise(order, shop))) return undefined;

  const delivery = await readDeliverySettings(tx, order.deliveryOption);
  const managedDays = await tx.list('features/delivery/manageSlots');
  const offered = findNewDeliveryTime(order, { ...shop, delivery, managedDays });
  if (!offered) return undefined;
  if (isUnchanged) return offered.renewed ?? rejectOrder('delivery-time-taken');
  const chosen = await resolveSchedule({ scheduledDate, scheduledTime }, offered, shop.timeZone, tx);
  return { ...chosen, instantDelivery: { selected: false }, estimatedDeliveryTime: '' };
}
