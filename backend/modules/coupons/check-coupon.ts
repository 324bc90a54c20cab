import type { WithId } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { findCouponIssue, type CouponIssue } from '#domain/coupon/eligibility';
import type { Order } from '#domain/order/order';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

/**
 * Returns why the user cannot apply the coupon to this subtotal, or undefined if they can. An order that has counted the
 * coupon already is not held against itself: pass it as `placedOrder`.
 */
export async function checkCoupon(
  coupon: WithId<Coupon>,
  { uid, at, timeZone }: PricingContext,
  subtotal: number,
  reader: Pick<DocumentStore | Transaction, 'list'>,
  placedOrder?: WithId<Order>,
): Promise<CouponIssue | undefined> {
  const orders = await reader.list('orders', {
    where: [
      ['userId', '==', uid],
      ['ledger.coupon', '==', coupon.id],
    ],
  });
  // The ledger loses its coupon when the order is cancelled or its payment fails.
  const others = orders.filter(({ id }) => id !== placedOrder?.id);
  const usage = (coupon.usage ?? 0) - (placedOrder?.ledger?.coupon === coupon.id ? 1 : 0);
  return findCouponIssue({ ...coupon, usage }, { uid, at, timeZone, subtotal, uses: others.length });
}
