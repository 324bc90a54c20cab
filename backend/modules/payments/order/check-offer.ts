import { hasLineChanged } from '#domain/cart/refresh-cart-item';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import { orderLineTotal } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { isStorePickup } from '#domain/order/destination';
import { toPerPieceLine } from '#domain/order/per-piece-line';
import { linesToRevalidate } from '#domain/payment/lines-to-revalidate';
import { isTaxed } from '#domain/pricing/calculate-quote';
import { couponDiscount } from '#domain/pricing/coupon-discount';
import { findProductsNotInRegion } from '#domain/region/region-supply';
import { acceptsOrders } from '#domain/settings/shop-offer';
import type { Transaction } from '#backend/engine/store/transaction';
import { buildOrderLine } from '../../orders/checkout/build-order-line.ts';
import { loadValidCoupon } from '../../orders/checkout/build-order.ts';
import { loadOrderSettings, loadPricingContext, pricingPaths } from '../../orders/checkout/order-settings.ts';
import { rejectOrder } from '../../orders/checkout/reject-order.ts';
import { ROUNDING_TOLERANCE } from '../../orders/checkout/verify-total.ts';
import { findReservationIssue } from '../../orders/reserve-again.ts';

/**
 * Rejects the payment of a pending order if the shop no longer sells it as it was ordered: its prices, weights or quantity
 * limits have changed, a product or the coupon was withdrawn, or the shop is closed. Once the order is confirmed, the
 * shop is bound to it.
 */
export async function checkOffer(order: WithId<Order>, tx: Transaction): Promise<void> {
  if (order.status !== 'Pending') return;
  const lines = linesToRevalidate(order);
  await tx.prefetch(pricingPaths(order.userId, lines));
  const settings = await loadOrderSettings(tx, order.deliveryOption);
  if (!acceptsOrders(settings.store)) rejectOrder('shop-closed');

  const taxed = isTaxed(settings);
  const pricing = await loadPricingContext(order.userId, tx.now, tx);
  for (const line of lines) {
    const current = toPerPieceLine(await buildOrderLine(line, pricing, taxed, tx));
    const priceChange = Math.abs(orderLineTotal(current) - orderLineTotal(line));
    if (hasLineChanged(line, current) || priceChange >= ROUNDING_TOLERANCE) rejectOrder('order-changed');
  }
  const destination = { address: order.address, chosenRegion: order.regionId };
  if (!isStorePickup(order) && (await findProductsNotInRegion(lines, destination, tx)).length)
    rejectOrder('not-in-region');
  const subtotal = order.totalMrp - order.discountOnMrp;
  const coupon = await loadValidCoupon(order.couponId, subtotal, pricing, tx, order);
  if (coupon && couponDiscount(coupon, order.products, taxed).total < order.couponDiscount)
    rejectOrder('coupon-not-valid');
}

/** Whether the customer can still pay the order as it was placed. If not, the payment page offers to cancel it. */
export async function isStillOffered(order: WithId<Order>, tx: Transaction): Promise<boolean> {
  try {
    await checkOffer(order, tx);
    return !(await findReservationIssue(order, tx.now, tx));
  } catch (error) {
    if (error instanceof ApiError && error.code === 'invalid') return false;
    throw error;
  }
}
