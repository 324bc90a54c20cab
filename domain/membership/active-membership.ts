import type { MembershipTerms } from '../cart/cart-item.ts';
import type { User } from '../user/user.ts';

/** Returns the user's membership benefits at the given time, or undefined if there is no membership or it expired. */
export function activeMembership(
  { membership }: Pick<User, 'membership'>,
  at: Date,
): MembershipTerms | undefined {
  if (!membership?.isMember) return undefined;
  const { validTill } = membership.planConfig;
  return validTill && new Date(validTill) < at ? undefined : membership.planConfig;
}
