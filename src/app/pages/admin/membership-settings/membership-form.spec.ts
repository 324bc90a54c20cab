/*
 * Runs the membership rules on a bare signal form, without a page. Each case changes a few fields
 * of complete settings and names the first error expected, or an empty text for none.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { form } from '@angular/forms/signals';
import { emptyMembershipForm, membershipRules, type MembershipForm } from './membership-form.ts';

/**
 * Equal prices are the limit that still passes; lowering `price` to 799 breaks the rule.
 */
const plan = { months: 3, price: 800, discountedPrice: 800 };
const complete = {
  active: true,
  name: 'Club',
  discount: 10,
  maxDiscount: 50,
  plans: [plan],
};
const INCOMPLETE = 'SHARED.please_fill_all_the_details';

it.each<[string, Partial<MembershipForm>, error: string]>([
  ['accepts complete settings', {}, ''],
  ['accepts an inactive membership without name or plans', { active: false, name: '', plans: [] }, ''],
  ['needs no cap without a discount', { discount: 0, maxDiscount: 0 }, ''],
  ['needs a name', { name: ' ' }, INCOMPLETE],
  ['needs a cap for a discount', { maxDiscount: 0 }, INCOMPLETE],
  ['needs an amount for free delivery', { isDeliveryFree: true }, INCOMPLETE],
  ['needs a plan', { plans: [] }, INCOMPLETE],
  [
    'rejects a discounted price above the price',
    { plans: [{ ...plan, price: 799 }] },
    'MEMBERSHIP_SETTINGS.discounted_price_greater',
  ],
  [
    'rejects two plans of the same length',
    { plans: [plan, { ...plan }] },
    'MEMBERSHIP_SETTINGS.duplicate_plan',
  ],
])('%s', (_, fields, error) => {
  // The empty form supplies the delivery fields that `complete` lacks, and the clone keeps cases
  // from sharing plan objects.
  const value = signal(structuredClone({ ...emptyMembershipForm, ...complete, ...fields }));
  // `form` injects dependencies, so it needs an injection context.
  const membership = TestBed.runInInjectionContext(() => form(value, membershipRules));
  expect(membership().errorSummary()[0]?.message ?? '').toBe(error);
});
