import type { Listed } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { couponObstacle, type CouponObstacle } from '#domain/coupon/may-use';
import type { Order } from '#domain/order/order';
import type { Buyer } from '#domain/pricing/buyer';
import type { Store } from '../documents/store.ts';
import type { Transaction } from '../documents/transaction.ts';

/** Orders that came to nothing use no coupon. */
export const cameToNothing: readonly string[] = ['Cancelled', 'Rejected'];

export async function obstacleTo(
  coupon: Listed<Coupon>,
  { uid, at, timeZone }: Buyer,
  goods: number,
  from: Pick<Store | Transaction, 'list'>,
): Promise<CouponObstacle | undefined> {
  const orders = await from.list<Order>('orders', {
    where: [
      ['userId', '==', uid],
      ['couponId', '==', coupon.id],
    ],
  });
  const uses = orders.filter(({ status }) => !cameToNothing.includes(status)).length;
  return couponObstacle(coupon, { uid, at, timeZone, goods, uses });
}
