import type { MembershipTerms } from '../cart/cart-item.ts';

export const MAX_PLAN_MONTHS = 1200;
export const MAX_MEMBERSHIP_AMOUNT = 100_000_000;

/** Membership benefits and plans, features/membership. */
export interface MembershipSettings extends Omit<MembershipTerms, 'plan'> {
  active: boolean;
  name: string;
  /** No two plans have the same length. */
  plans: readonly MembershipPlan[];
  /** Not editable in the app. */
  description?: string;
}

export interface MembershipPlan {
  months: number;
  price: number;
  /** Never above the price. */
  discountedPrice: number;
}
