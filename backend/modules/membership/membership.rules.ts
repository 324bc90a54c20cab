import {
  MAX_MEMBERSHIP_AMOUNT,
  MAX_PLAN_MONTHS,
  type MembershipPlan,
  type MembershipSettings,
} from '#domain/membership/membership-settings';
import { hasPermission } from '#backend/engine/access/caller';
import { preserved, settingsWriteRules } from '#backend/engine/access/field-rules';
import { publicRead, type Rules } from '#backend/engine/access/rules';
import {
  isAmount,
  isBoolean,
  isPayableAmount,
  isPercent,
  isRichText,
  isText,
  listOf,
  objectWith,
} from '#backend/engine/access/validators';

const isMoney = (value: unknown) => isAmount(value) && Number(value) <= MAX_MEMBERSHIP_AMOUNT;
const isPrice = (value: unknown) => isMoney(value) && isPayableAmount(value);
const isMonthCount = (value: unknown) =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= MAX_PLAN_MONTHS;

const isPlan = objectWith({ months: isMonthCount, price: isPrice, discountedPrice: isPrice });

/** An order selects its plan by length, so no two plans may have the same one. */
function arePlans(value: unknown): boolean {
  if (!listOf(isPlan)(value)) return false;
  const plans = value as MembershipPlan[];
  return (
    plans.every(({ price, discountedPrice }) => discountedPrice <= price) &&
    new Set(plans.map(({ months }) => months)).size === plans.length
  );
}

/** features/membership */
export const membershipRules = {
  ...publicRead,
  ...settingsWriteRules<MembershipSettings>(caller => hasPermission(caller, 'membership-settings'), {
    active: isBoolean,
    name: isText,
    discount: isPercent,
    maxDiscount: isMoney,
    isDeliveryFree: isBoolean,
    deliveryFreeAmount: isMoney,
    plans: arePlans,
    description: preserved(isRichText),
  }),
} satisfies Rules<MembershipSettings>;
