/*
 * Runs the membership cases through the real page: settings arrive over the bus, save is pressed,
 * and the save bar must show the expected error. It also checks that settings are published only
 * when there is no error.
 */
import type { MembershipSettings } from '#domain/membership/membership-settings';
import { openScreen } from '#app/pages/testing/open-screen';
import MembershipSettingsPage from './membership-settings.page.ts';

const plan = { months: 3, price: 800, discountedPrice: 800 };
const complete: MembershipSettings = {
  active: true,
  name: 'Club',
  discount: 10,
  maxDiscount: 50,
  plans: [plan],
};
const INCOMPLETE = 'SHARED.please_fill_all_the_details';

it.each<[string, Partial<MembershipSettings>, error: string]>([
  ['saves complete settings', {}, ''],
  ['saves an inactive membership without name or plans', { active: false, name: '', plans: [] }, ''],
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
])('%s', async (_, fields, error) => {
  // Replaced by a mock, so that scrolling to a field needs no real layout.
  Element.prototype.scrollIntoView = vi.fn();
  const { emit, press, find, published } = await openScreen(MembershipSettingsPage);
  // `complete` has no delivery fields, so the page must also cope with settings that lack them.
  await emit('membership:membershipSettings', structuredClone({ ...complete, ...fields }));
  // Nothing is edited first, so loaded settings must be checked and sent even when unchanged.
  await press('app-save-bar .save');
  expect(find('app-save-bar p').textContent.trim()).toBe(error);
  expect(published.mock.calls.some(([topic]) => topic === 'membership:saveMembershipSettings')).toBe(!error);
  // Answers the save that the valid cases have sent.
  await emit('membership:membershipSettingsSaved');
});
