import { parseDateField, toShopTime } from '../time/shop-clock.ts';
import type { Coupon } from './coupon.ts';

interface CouponContext {
  /** Empty for a guest. */
  uid: string;
  at: Date;
  timeZone: string;
}

interface CouponOrderContext extends CouponContext {
  /** How many times this user has used the coupon. */
  uses: number;
  /** The total of the order's products. */
  subtotal: number;
}

/** Why a coupon does not apply. Each is a label key. */
export type CouponIssue =
  'coupon_expired' | 'coupon_used_up' | 'coupon_for_others' | 'coupon_used_by_you' | 'coupon_min_amount';

/** How many more times customers can use the coupon. */
const usesLeft = ({ qty, usage }: Pick<Coupon, 'qty' | 'usage'>): number => (qty ?? 0) - (usage ?? 0);

/** Whether the coupon is currently available to this user. Does not check the minimum order amount. */
export const isCouponAvailable = (coupon: Coupon, context: CouponContext): boolean =>
  findAvailabilityIssue(coupon, context) === undefined;

/** Returns why the user cannot apply the coupon to this order, or undefined if they can. */
export function findCouponIssue(coupon: Coupon, context: CouponOrderContext): CouponIssue | undefined {
  const issue = findAvailabilityIssue(coupon, context);
  if (issue) return issue;
  if (context.uses >= (coupon.perUser ?? 1)) return 'coupon_used_by_you';
  return context.subtotal < coupon.minOrderAmount ? 'coupon_min_amount' : undefined;
}

/** Whether the coupon is for certain users, and not for this one. An import can leave null in place of the list. */
export const isForOthers = ({ specificUsers }: Pick<Coupon, 'specificUsers'>, uid: string): boolean =>
  !!specificUsers?.isAllowed && !specificUsers.users?.some(({ id }) => uid && id === uid);

function findAvailabilityIssue(
  { validUpto, qty, usage, specificUsers }: Coupon,
  { uid, at, timeZone }: CouponContext,
): CouponIssue | undefined {
  if (toShopTime(at, timeZone).day > parseDateField(validUpto ?? '', timeZone)) return 'coupon_expired';
  if (usesLeft({ qty, usage }) < 1) return 'coupon_used_up';
  return isForOthers({ specificUsers }, uid) ? 'coupon_for_others' : undefined;
}
