import type { Coupon } from '#domain/coupon/coupon';
import { isAdmin, isSignedIn, type Caller } from '../caller.ts';
import type { Rules } from './rules.ts';

/** What whoever orders has to know, and guests need not. */
export const readBySignedIn = {
  view: (caller: Caller) => isSignedIn(caller) || undefined,
} satisfies Rules<object>;

/** settings/freeProductsLimit/limits/{id}/usage/{orderId}: everybody's presents are their own matter. */
export const freeProductUsesRules = {
  view: caller => (isSignedIn(caller) ? caller.uid : undefined),
  scope: uid => [['userId', '==', uid]],
} satisfies Rules<{ userId: string }, string>;

interface CouponView {
  isAdmin: boolean;
  uid: string;
}

/**
 * features/coupons/codes/{id}: shoppers see those that the shop shows and that are not for others. Of the rest they
 * learn by the id, which they have once a code was taken, whether they may pay on delivery.
 */
export const couponsRules = {
  view: caller => {
    if (isAdmin(caller)) return { isAdmin: true, uid: '' };
    return caller.role === 'user' ? { isAdmin: false, uid: caller.uid } : undefined;
  },
  scope: ({ isAdmin }, { where = [] }) =>
    isAdmin || where.some(([field]) => field === '$id') ? [] : [['isShown', '==', true]],
  show: (coupon, { isAdmin, uid }) => {
    if (isAdmin) return coupon;
    const { specificUsers, notApplicableProducts = [], codAvailable } = coupon;
    const isForOthers = specificUsers?.isAllowed && !specificUsers.users.some(({ id }) => id === uid);
    if (!coupon.isShown || isForOthers) return { codAvailable };
    return {
      ...coupon,
      ...(specificUsers && { specificUsers: { ...specificUsers, users: [{ id: uid }] } }),
      notApplicableProducts: notApplicableProducts.map(({ id }) => ({ id })),
    };
  },
  hidden: ({ isAdmin }) => (isAdmin ? [] : ['name', 'specificUsers', 'notApplicableProducts']),
} satisfies Rules<Coupon, CouponView>;
