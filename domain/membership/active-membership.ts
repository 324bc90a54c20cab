import type { MembershipTerms } from '../cart/cart-item.ts';
import { toShopTime } from '../time/shop-clock.ts';
import type { User } from '../user/user.ts';

const DAY_MS = 24 * 60 * 60_000;

/** Returns the user's membership benefits at the given time, or undefined if there is no membership or it expired. */
export function activeMembership(
  { membership }: Pick<User, 'membership'>,
  at: Date,
): MembershipTerms | undefined {
  if (!membership?.isMember) return undefined;
  const { validTill } = membership.planConfig;
  // An end that cannot be read has passed.
  return validTill && !(new Date(validTill) >= at) ? undefined : membership.planConfig;
}

/** The number of days after today, in the shop's time zone, that the membership still lasts. */
export function daysLeft(validTill: string, now: Date, timeZone: string): number {
  const dayOf = (at: Date) => Date.parse(toShopTime(at, timeZone).day);
  return (dayOf(new Date(validTill)) - dayOf(now)) / DAY_MS;
}
