import { parseDateField, toShopTime } from '../time/shop-clock.ts';
import type { Coupon } from './coupon.ts';

interface Shopper {
  /** Empty for a guest. */
  uid: string;
  at: Date;
  timeZone: string;
}

interface Use extends Shopper {
  /** How often this person has used it. */
  uses: number;
  /** What the goods cost. */
  goods: number;
}

/** Why somebody does not get a coupon; names of labels. */
export type CouponRejection =
  'coupon_expired' | 'coupon_used_up' | 'coupon_for_others' | 'coupon_used_by_you' | 'coupon_min_amount';

/** The coupon is there for this person now. How large the order has to be is another question. */
export const isCouponAvailable = (coupon: Coupon, shopper: Shopper): boolean =>
  closedBy(coupon, shopper) === undefined;

/** What keeps this person from using it for this order; undefined: nothing. */
export function findCouponRejection(coupon: Coupon, use: Use): CouponRejection | undefined {
  const closed = closedBy(coupon, use);
  if (closed) return closed;
  if (use.uses >= coupon.perUser) return 'coupon_used_by_you';
  return use.goods < coupon.minOrderAmount ? 'coupon_min_amount' : undefined;
}

function closedBy(
  { validUpto, qty, usage, specificUsers }: Coupon,
  { uid, at, timeZone }: Shopper,
): CouponRejection | undefined {
  if (toShopTime(at, timeZone).day > parseDateField(validUpto, timeZone)) return 'coupon_expired';
  if (qty - usage < 1) return 'coupon_used_up';
  const isForOthers = specificUsers?.isAllowed && !specificUsers.users.some(({ id }) => uid && id === uid);
  return isForOthers ? 'coupon_for_others' : undefined;
}
