import type { MembershipTerms } from '../cart/cart-item.ts';

/** What members get, and what a membership costs, features/membership. */
export interface MembershipSettings extends Omit<MembershipTerms, 'plan'> {
  active: boolean;
  name: string;
  plans: readonly MembershipPlan[];
  /** No screen writes it. */
  description?: string;
}

export interface MembershipPlan {
  months: number;
  price: number;
  /** Never above the price. */
  discountedPrice: number;
}
