import type { MembershipTerms } from '../cart/cart-item.ts';
import type { User } from '../user/user.ts';

/** What a member gets on an order of this moment. Undefined for everybody else, and after the last day of the plan. */
export function activeMembership(
  { membership }: Pick<User, 'membership'>,
  at: Date,
): MembershipTerms | undefined {
  if (!membership?.isMember) return undefined;
  const { validTill } = membership.planConfig;
  return validTill && new Date(validTill) < at ? undefined : membership.planConfig;
}
