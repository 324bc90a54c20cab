import type { WithId } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { findCouponRejection, type CouponRejection } from '#domain/coupon/eligibility';
import { voidedStatuses } from '#domain/order/order-status';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

/** Returns why the user cannot apply the coupon to this subtotal, or undefined if they can. */
export async function checkCoupon(
  coupon: WithId<Coupon>,
  { uid, at, timeZone }: PricingContext,
  subtotal: number,
  reader: Pick<DocumentStore | Transaction, 'list'>,
): Promise<CouponRejection | undefined> {
  const orders = await reader.list('orders', {
    where: [
      ['userId', '==', uid],
      ['couponId', '==', coupon.id],
    ],
  });
  const uses = orders.filter(({ status }) => !voidedStatuses.includes(status)).length;
  return findCouponRejection(coupon, { uid, at, timeZone, subtotal, uses });
}
