import { expect, it } from 'vitest';
import { activeMembership, daysLeft } from './active-membership.ts';
import { createMembershipItem, getMonths, refreshMembershipItem } from './membership-item.ts';
import type { MembershipSettings } from './membership-settings.ts';
import { combinePurchases } from './membership.ts';

it.each<[string, purchases: [paidAt: string, months: number][], lastDay: string]>([
  ['into the next year', [['2026-11-15T10:00Z', 3]], '2027-02-15'],
  ['to the end of a shorter month', [['2027-01-31T10:00Z', 1]], '2027-02-28'],
  ["from the day in the shop's time zone", [['2027-02-28T20:00Z', 1]], '2027-04-01'],
  [
    'from the end of a running plan',
    [
      ['2027-01-10T10:00Z', 1],
      ['2027-01-20T10:00Z', 6],
    ],
    '2027-08-10',
  ],
  [
    'from the payment after a gap',
    [
      ['2027-01-10T10:00Z', 1],
      ['2027-03-20T10:00Z', 1],
    ],
    '2027-04-20',
  ],
])('counts months %s', (_, plans, lastDay) => {
  const purchases = plans.map(([at, months]) => ({
    orderId: at,
    paidAt: new Date(at),
    terms: { plan: { months } },
  }));
  expect(combinePurchases(purchases, 'Asia/Kolkata')?.validTill).toBe(`${lastDay}T18:29:00.000Z`);
});

it.each([
  ['2027-01-30T18:31Z', 15],
  ['2027-02-14T18:29Z', 1],
  ['2027-02-14T18:31Z', 0],
])("counts the days left at %s by the shop's calendar", (now, days) =>
  expect(daysLeft('2027-02-15T18:29:00.000Z', new Date(now), 'Asia/Kolkata')).toBe(days),
);

it.each([
  [1, 'en', '1 Month'],
  [12, 'en-u-nu-latn', '12 Months'],
  [3, 'fr', '3\u00a0mois'],
])('names a plan of %i months in %s', (months, locale, text) => expect(getMonths(months, locale)).toBe(text));

const plan = { months: 3, price: 800, discountedPrice: 600 };
const settings: MembershipSettings = { active: true, name: 'Club', discount: 5, plans: [plan] };
const item = createMembershipItem(settings, plan, 'en');

it('takes the price and terms of a cart line from the current settings', () => {
  expect(item).toMatchObject({
    name: 'Club',
    description: '3 Months',
    price: 600,
    mrpPrice: 800,
    status: true,
  });
  const fullPrice = { ...plan, discountedPrice: 800 };
  const refreshed = refreshMembershipItem(item, { ...settings, discount: 7, plans: [fullPrice] });
  expect([refreshed.price, refreshed.mrpPrice]).toEqual([800, undefined]);
  expect(refreshed.membershipSettings).toEqual({ name: 'Club', discount: 7, plan: fullPrice });
});

it.each([
  ['membership is switched off', { ...settings, active: false }],
  ['its plan is removed', { ...settings, plans: [{ ...plan, months: 6 }] }],
  ['its price is negative', { ...settings, plans: [{ ...plan, discountedPrice: -600 }] }],
  ['its price is missing', { ...settings, plans: [{ ...plan, discountedPrice: null as never }] }],
])('marks a cart line as unavailable when %s', (_, changed) =>
  expect(refreshMembershipItem(item, changed).status).toBe(false),
);

it.each<[validTill: string | undefined, isActive: boolean]>([
  ['2026-12-31T18:29:00.000Z', true],
  ['2026-12-01T18:29:00.000Z', false],
  ['31/12/2025', false],
  [undefined, true],
])('decides whether a membership until %s still gives its benefits', (validTill, isActive) => {
  const membership = { isMember: true, planConfig: { discount: 10, ...(validTill && { validTill }) } };
  expect(!!activeMembership({ membership }, new Date('2026-12-21T12:00:00Z'))).toBe(isActive);
});
