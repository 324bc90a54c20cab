import { getProductPath } from '#domain/cart/product-path';
import type { WithId } from '#domain/cloud/values';
import { isReleasedByFailedPayment } from '#domain/order/failed-payment';
import { canGiveAway } from '#domain/order/free-product-item';
import type { Order } from '#domain/order/order';
import type { OrderRejection } from '#domain/order/order-rejection';
import { findPack } from '#domain/product/find-pack';
import { canSupply } from '#domain/product/stock';
import type { Transaction } from '#backend/engine/store/transaction';
import { checkCoupon } from '../coupons/check-coupon.ts';
import { isOfferUsedUp } from './checkout/free-product.ts';
import { loadPricingContext } from './checkout/order-settings.ts';
import { suppliedStock } from './reservations.ts';
import { findUnits, getStock } from './update-reservations.ts';

type Reader = Pick<Transaction, 'read' | 'list'>;

/**
 * Returns what an order can no longer reserve after a failed payment has released it, or undefined if it still holds
 * everything or can reserve it again. The customer cannot pay such an order: without the coupon, it would cost more than they
 * agreed to.
 */
export async function findReservationIssue(
  order: WithId<Order>,
  at: Date,
  reader: Reader,
): Promise<OrderRejection | undefined> {
  if (!isReleasedByFailedPayment(order)) return undefined;
  const unavailable = await markMissingGifts(order, reader);
  for (const { product: path, pack, units } of suppliedStock({ ...order, unavailable })) {
    const product = await reader.read(path);
    if (!product || !canSupply(getStock(product, pack), product.stopWhenNoQty, units))
      return 'not-enough-left';
  }
  if (await isCouponUsedUp(order, at, reader)) return 'coupon-used-up';
  for (const offerId of order.freeProductsAdded ?? [])
    if (await isOfferUsedUp(offerId, order.userId, reader)) return 'order-changed';
  return undefined;
}

/**
 * Returns the order's unavailable items with the free products that others have got since the payment failed. Like at the
 * checkout, a missing free product must not keep the customer from buying the rest.
 */
export async function markMissingGifts(
  order: Order,
  reader: Pick<Reader, 'read'>,
): Promise<Required<Order>['unavailable']> {
  let unavailable = order.unavailable ?? {};
  for (const [index, line] of order.products.entries()) {
    if (line.orderType !== 'free') continue;
    const item = { product: getProductPath(line), pack: line.pack?.weight ?? '' };
    const product = await reader.read(item.product);
    const units = findUnits(suppliedStock({ ...order, unavailable }), item);
    const pack = product && item.pack ? findPack(product, item.pack) : undefined;
    if (!product || (item.pack && !pack) || !canGiveAway(product, pack, units))
      unavailable = { ...unavailable, [index]: line.quantity };
  }
  return unavailable;
}

/** The coupon may have expired since: the customer used it in time. */
async function isCouponUsedUp(order: WithId<Order>, at: Date, reader: Reader): Promise<boolean> {
  const coupon = order.couponId ? await reader.read(`features/coupons/codes/${order.couponId}`) : undefined;
  if (!coupon) return false;
  const pricing = await loadPricingContext(order.userId, at, reader);
  const issue = await checkCoupon(coupon, pricing, Infinity, reader, order);
  return issue === 'coupon_used_up' || issue === 'coupon_used_by_you';
}
