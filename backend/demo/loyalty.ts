import { combinePurchases, type Membership } from '#domain/membership/membership';
import { createMembershipItem } from '#domain/membership/membership-item';
import { builtInEnvironment } from '#domain/config/environment';
import { membership as settings } from './features.ts';
import { slugify, type Records } from './records.ts';

const wishlist = ['Pineapple, Vazhakulam', 'Orange juice', 'Oranges, Nagpur'];

export const wishlistRecords = (uid: string): Records =>
  Object.fromEntries(
    wishlist.map(slugify).map(productId => [`users/${uid}/wishlist/${productId}`, { productId }]),
  );

/** A membership of the longest plan that starts now. */
export function buildMembership(now: Date): Membership {
  const terms = createMembershipItem(settings, settings.plans!.at(-1)!, 'en').membershipSettings!;
  const planConfig = combinePurchases([{ orderId: '', paidAt: now, terms }], builtInEnvironment.timeZone)!;
  return { isMember: true, planConfig };
}
