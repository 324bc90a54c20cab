import type { MembershipTerms } from '../cart/cart-item.ts';

/** Membership benefits and plans, features/membership. */
export interface MembershipSettings extends Omit<MembershipTerms, 'plan'> {
  active: boolean;
  name: string;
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
