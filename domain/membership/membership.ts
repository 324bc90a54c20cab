import type { MembershipTerms } from '../cart/cart-item.ts';
import type { Order } from '../order/order.ts';
import { voidedStatuses } from '../order/order-status.ts';
import { fromShopTime, toShopTime } from '../time/shop-clock.ts';

/** A user's membership. Only the server writes it. */
export interface Membership {
  isMember: boolean;
  /** The terms as they were bought. `validTill` is an ISO 8601 timestamp. */
  planConfig: MembershipTerms & { validTill?: string };
  /** The paid orders behind a running membership, oldest first. */
  purchases?: readonly MembershipPurchase[];
}

interface MembershipPurchase {
  /** The id of the order document. */
  orderId: string;
  paidAt: Date;
  terms: MembershipTerms;
}

/**
 * Returns the terms of the plan that the order buys, as long as the plan is paid for and has not been returned. A paid order is
 * still pending if staff have to decide whether they can sell it.
 */
export function findPaidPlan(order: Order): MembershipTerms | undefined {
  const { products, payment, status, unavailable, returned } = order;
  const index = products.findIndex(({ orderType }) => orderType === 'membership');
  const line = products[index];
  if (!line || !payment.completed || unavailable?.[index] || returned?.[index]) return undefined;
  return status === 'Pending' || voidedStatuses.includes(status) ? undefined : line.membershipSettings;
}

/** Returns the newest terms and the end of the last day. A plan bought during another one extends it. */
export function combinePurchases(
  purchases: readonly MembershipPurchase[],
  timeZone: string,
): (MembershipTerms & { validTill: string }) | undefined {
  const newest = purchases.at(-1);
  if (!newest) return undefined;
  let lastDay = '';
  for (const { paidAt, terms } of purchases) {
    const { day } = toShopTime(paidAt, timeZone);
    lastDay = addMonths(day > lastDay ? day : lastDay, terms.plan?.months ?? 0);
  }
  return { ...newest.terms, validTill: fromShopTime(lastDay, '23:59', timeZone).toISOString() };
}

/** A day that the later month lacks becomes its last day: "2027-01-31" plus one month is "2027-02-28". */
function addMonths(day: string, months: number): string {
  const [year, month, date] = day.split('-').map(Number) as [number, number, number];
  const endOfMonth = Date.UTC(year, month + months, 0);
  return new Date(Math.min(Date.UTC(year, month + months - 1, date), endOfMonth)).toISOString().slice(0, 10);
}
