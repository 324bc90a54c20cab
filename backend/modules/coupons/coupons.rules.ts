import type { Coupon } from '#domain/coupon/coupon';
import { isForOthers } from '#domain/coupon/eligibility';
import { isAdmin } from '#backend/engine/access/caller';
import { changesAreValid, preserveFields, type AllFieldValidators } from '#backend/engine/access/field-rules';
import { listOf, isDate, isNumber, oneOf, isText } from '#backend/engine/access/validators';
import { filtersById, type Rules } from '#backend/engine/access/rules';
import type { Transaction } from '#backend/engine/store/transaction';

const isProduct = (value: unknown) => isText((value as { id?: unknown } | null)?.id);

/** These keep their stored values when an administrator edits a coupon. */
const preservedFields = [
  'usage',
  'createdAt',
  'specificUsers',
  'codAvailable',
  'description',
  'isShown',
] as const satisfies readonly (keyof Coupon)[];

const editableFields: AllFieldValidators<Coupon, (typeof preservedFields)[number]> = {
  name: isText,
  qty: isNumber,
  perUser: isNumber,
  minOrderAmount: isNumber,
  type: oneOf('percentage', 'flat'),
  amount: isNumber,
  maxDiscount: isNumber,
  validUpto: isText,
  applicableStatus: oneOf(undefined, 'all', 'applicable', 'notApplicable'),
  notApplicableProducts: listOf(isProduct, 500),
};

const isNameUnused = async (name: string, tx: Transaction) =>
  (await tx.list('features/coupons/codes', { where: [['name', '==', name]] })).length === 0;

interface CouponView {
  isAdmin: boolean;
  uid: string;
}

/**
 * features/coupons/codes/{id}: customers see the listed coupons that are not restricted to other users. For any other
 * coupon they can read only `codAvailable`, by the id that they receive when its code is accepted.
 */
export const couponsRules = {
  view: caller => {
    if (isAdmin(caller)) return { isAdmin: true, uid: '' };
    return caller.role === 'user' ? { isAdmin: false, uid: caller.uid } : undefined;
  },
  scope: ({ isAdmin }, query) => (isAdmin || filtersById(query) ? [] : [['isShown', '==', true]]),
  project: (coupon, { isAdmin, uid }) => {
    if (isAdmin) return coupon;
    const { specificUsers, notApplicableProducts, codAvailable } = coupon;
    if (!coupon.isShown || isForOthers(coupon, uid)) return { codAvailable };
    return {
      ...coupon,
      ...(specificUsers && { specificUsers: { ...specificUsers, users: [{ id: uid }] } }),
      notApplicableProducts: (notApplicableProducts ?? []).map(({ id }) => ({ id })),
    };
  },
  hiddenFields: ({ isAdmin }) => (isAdmin ? [] : ['name', 'specificUsers', 'notApplicableProducts']),

  create: async (caller, change, tx) => {
    const initialFields = { createdAt: isDate, usage: oneOf(0) };
    if (!isAdmin(caller) || !changesAreValid(change, { ...editableFields, ...initialFields })) return false;
    return isNameUnused(change.after.name, tx);
  },
  update: async (caller, change, tx) => {
    preserveFields(change, preservedFields);
    if (!isAdmin(caller) || !changesAreValid(change, editableFields)) return false;
    return change.after.name === change.before.name || isNameUnused(change.after.name, tx);
  },
  delete: caller => isAdmin(caller),
} satisfies Rules<Coupon, CouponView>;
