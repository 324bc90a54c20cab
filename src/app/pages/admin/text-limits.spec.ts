/*
 * Checks that text over its limit is reported on the page and not sent. Each test opens a page,
 * supplies the data it waits for, types one character too many and presses save. It then looks for
 * the length message and for the absence of any published message.
 */
import type { Type } from '@angular/core';
import { withDefaults } from '#domain/settings/read-settings';
import { MAX_PAYMENT_DETAILS_CHARACTERS } from '#domain/settings/payment-settings';
import { MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import { openScreen } from '../testing/open-screen.ts';
import AddCouponCodesPage from './add-coupon-codes/add-coupon-codes.page.ts';
import AdminPaymentSettingsPage from './admin-payment-settings/admin-payment-settings.page.ts';
import CreateServicePage from './admin-services/create-service/create-service.page.ts';
import AddFilterPage from './filters-settings/add-filter/add-filter.page.ts';
import MembershipSettingsPage from './membership-settings/membership-settings.page.ts';
import OfferCreatePage from './offer-create/offer-create.page.ts';
import PromoVideoSettingsPage from './promo-video-settings/promo-video-settings.page.ts';

/**
 * Derived from openScreen, so that the load functions in the table follow its return type.
 */
type Screen = Awaited<ReturnType<typeof openScreen>>;

it.each<[string, Type<unknown>, load?: (screen: Screen) => Promise<void>]>([
  ['coupon', AddCouponCodesPage, ({ emit }) => emit('coupon-codes:noCouponCodes')],
  ['service', CreateServicePage],
  ['filter', AddFilterPage],
  [
    'membership',
    MembershipSettingsPage,
    ({ emit }) => emit('membership:membershipSettings', withDefaults('features/membership')),
  ],
  ['offer', OfferCreatePage],
  ['promo video', PromoVideoSettingsPage, ({ emit }) => emit('promo-popup:publishPromoVideoData', undefined)],
])('says that a text of a %s is too long, instead of sending it', async (_, page, load) => {
  const screen = await openScreen(page);
  // Some pages show their form after their data has arrived, such as the promo video page, which
  // also accepts undefined as data.
  await load?.(screen);
  // One more than the limit is the shortest text that must be refused.
  await screen.type('input[type=text]', 'x'.repeat(MAX_TEXT_LENGTH + 1));
  // Opening a page can publish requests of its own. They are forgotten here, so that the last
  // check counts just what the save button sends.
  screen.published.mockClear();
  await screen.press('.save');
  expect(screen.page.textContent).toContain('ADMIN_KIT.max_length');
  expect(screen.published).not.toHaveBeenCalled();
});

it('says at the payment details that they are too long', async () => {
  const { emit, type, press, find, published } = await openScreen(AdminPaymentSettingsPage);
  const upiManual = { active: true, upiId: 'shop@upi', qrCode: '/qr.png' };
  await emit('admin-settings:publishPaymentInfoData', withDefaults('payment/info', { upiManual }));
  await emit('admin-settings:publishRazorPayData', undefined);
  await emit('admin-settings:publishPaytmData', undefined);
  // The payment details have a larger field and a limit of their own, hence the separate test.
  await type('textarea', 'x'.repeat(MAX_PAYMENT_DETAILS_CHARACTERS + 1));
  published.mockClear();
  await press('.save');
  // Looks inside the field that holds the textarea, so a message elsewhere on the page would not
  // satisfy the test.
  expect(find('app-text-field:has(textarea)').textContent).toContain('ADMIN_KIT.max_length');
  expect(published).not.toHaveBeenCalled();
});
