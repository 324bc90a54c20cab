import type { WithId } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { findCouponRejection, type CouponRejection } from '#domain/coupon/eligibility';
import type { Order } from '#domain/order/order';
import type { PricingContext } from '#domain/pricing/pricing-context';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

/** Orders that came to nothing use no coupon. */
export const voidedStatuses: readonly string[] = ['Cancelled', 'Rejected'];

export async function checkCoupon(
  coupon: WithId<Coupon>,
  { uid, at, timeZone }: PricingContext,
  goods: number,
  from: Pick<DocumentStore | Transaction, 'list'>,
): Promise<CouponRejection | undefined> {
  const orders = await from.list<Order>('orders', {
    where: [
      ['userId', '==', uid],
      ['couponId', '==', coupon.id],
    ],
  });
  const uses = orders.filter(({ status }) => !voidedStatuses.includes(status)).length;
  return findCouponRejection(coupon, { uid, at, timeZone, goods, uses });
}
