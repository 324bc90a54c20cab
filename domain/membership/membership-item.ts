import type { CartItem } from '../cart/cart-item.ts';
import { shopLogoImage } from '../product/image.ts';
import type { MembershipPlan, MembershipSettings } from './membership-settings.ts';

/** Formats the length of a plan: "1 Month", "3 Months". */
export function getMonths(months: number, locale: string): string {
  const text = new Intl.NumberFormat(locale, { style: 'unit', unit: 'month', unitDisplay: 'long' }).format(
    months,
  );
  return locale.startsWith('en') ? text.replace(' m', ' M') : text;
}

/**
 * Leaves out a plan without a price, which would cost nothing, and one with a negative price, which would pay for the other lines
 * of its order.
 */
export const offeredPlans = (settings: MembershipSettings | undefined): MembershipPlan[] =>
  settings?.active
    ? settings.plans.filter(({ price, discountedPrice }) =>
        [price, discountedPrice].every(amount => Number.parseFloat(String(amount)) >= 0),
      )
    : [];

/** Returns the plan that the line selects, or undefined if the shop no longer offers it. */
export const findOfferedPlan = (line: CartItem, settings: MembershipSettings): MembershipPlan | undefined =>
  offeredPlans(settings).find(({ months }) => months === line.membershipSettings?.plan?.months);

/** Builds the cart line of a plan. It has no product, stock or tax fields. */
export function createMembershipItem(
  settings: MembershipSettings,
  plan: MembershipPlan,
  locale: string,
): CartItem {
  const line: Partial<CartItem> = {
    orderType: 'membership',
    description: getMonths(plan.months, locale),
    img: shopLogoImage,
    commentMsg: '',
    commentImgs: [],
    quantity: 1,
    membershipSettings: { plan },
  };
  return refreshMembershipItem(line as CartItem, settings);
}

/** Takes a line's price and benefits from the settings, or marks it unavailable if its plan was withdrawn. */
export function refreshMembershipItem<Line extends CartItem>(line: Line, settings: MembershipSettings): Line {
  const plan = findOfferedPlan(line, settings);
  if (!plan) return { ...line, status: false };
  const {
    plans: _plans,
    active: _active,
    id: _id,
    ...terms
  } = settings as MembershipSettings & { id?: string };
  const refreshed = {
    ...line,
    name: settings.name,
    status: true,
    price: Math.min(plan.discountedPrice, plan.price),
    membershipSettings: { ...terms, plan },
  };
  if (plan.discountedPrice < plan.price) refreshed.mrpPrice = plan.price;
  else delete refreshed.mrpPrice;
  return refreshed;
}
