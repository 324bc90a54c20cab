/*
 * Splits coupons into two views: administrators get them whole, callers with the role 'user' get
 * them narrowed by `scope` and then trimmed by `show`. Only administrators write, within the forms
 * of the editor.
 */
import type { Coupon } from '#domain/coupon/coupon';
import { isAdmin } from '../caller.ts';
import { changesFit, keepStored, type Forms } from './fields.ts';
import { listOf, moment, number, oneOf, text } from './forms.ts';
import { namesIds, type Rules } from './rules.ts';

const isProduct = (value: unknown) => text((value as { id?: unknown } | null)?.id);

const ofTheEditor: Forms<Coupon> = {
  name: text,
  qty: number,
  perUser: number,
  minOrderAmount: number,
  type: oneOf('percentage', 'flat'),
  amount: number,
  maxDiscount: number,
  validUpto: text,
  applicableStatus: oneOf(undefined, 'all', 'applicable', 'notApplicable'),
  notApplicableProducts: listOf(isProduct, 500),
};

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
    // Roles other than administrator and 'user' get no view at all.
    return caller.role === 'user' ? { isAdmin: false, uid: caller.uid } : undefined;
  },
  scope: ({ isAdmin }, query) => (isAdmin || namesIds(query) ? [] : [['isShown', '==', true]]),
  show: (coupon, { isAdmin, uid }) => {
    if (isAdmin) return coupon;
    const { specificUsers, notApplicableProducts = [], codAvailable } = coupon;
    // For u1, a coupon with `isAllowed` and the users [u2] is for others, and only `codAvailable`
    // is left. With [u1, u2] it is shown, but the list is cut to u1, so that nobody learns who
    // else has it.
    const isForOthers = specificUsers?.isAllowed && !specificUsers.users.some(({ id }) => id === uid);
    if (!coupon.isShown || isForOthers) return { codAvailable };
    return {
      ...coupon,
      ...(specificUsers && { specificUsers: { ...specificUsers, users: [{ id: uid }] } }),
      notApplicableProducts: notApplicableProducts.map(({ id }) => ({ id })),
    };
  },
  // These are the fields that `show` withholds or rewrites for shoppers.
  hidden: ({ isAdmin }) => (isAdmin ? [] : ['name', 'specificUsers', 'notApplicableProducts']),

  create: async (caller, change, tx) => {
    const isNew = { createdAt: moment, usage: oneOf(0) };
    if (!isAdmin(caller) || !changesFit(change, { ...ofTheEditor, ...isNew })) return false;
    // The name is looked up after the forms have proved it a text. As transactions run one at a
    // time, two creations cannot both find the same name free.
    const same = await tx.list('features/coupons/codes', { where: [['name', '==', change.after.name]] });
    return same.length === 0;
  },
  update: (caller, change) => {
    // None of these fields has a form in `ofTheEditor`, so they are dealt with before the change
    // is checked.
    keepStored(change, ['usage', 'createdAt', 'specificUsers', 'codAvailable', 'description', 'isShown']);
    return isAdmin(caller) && changesFit(change, ofTheEditor);
  },
  delete: caller => isAdmin(caller),
} satisfies Rules<Coupon, CouponView>;
