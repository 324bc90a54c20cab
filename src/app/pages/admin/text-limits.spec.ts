import type { Type } from '@angular/core';
import { withDefaults } from '#domain/settings/read-settings';
import { MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import { openScreen } from '../testing/open-screen.ts';
import AddCouponCodesPage from './add-coupon-codes/add-coupon-codes.page.ts';
import CreateServicePage from './admin-services/create-service/create-service.page.ts';
import AddFilterPage from './filters-settings/add-filter/add-filter.page.ts';
import MembershipSettingsPage from './membership-settings/membership-settings.page.ts';
import OfferCreatePage from './offer-create/offer-create.page.ts';
import PromoVideoSettingsPage from './promo-video-settings/promo-video-settings.page.ts';

type Screen = Awaited<ReturnType<typeof openScreen>>;

it.each<[string, Type<unknown>, load?: (screen: Screen) => Promise<void>]>([
  ['coupon', AddCouponCodesPage],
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
  await load?.(screen);
  await screen.type('input[type=text]', 'x'.repeat(MAX_TEXT_LENGTH + 1));
  screen.published.mockClear();
  await screen.press('.save');
  expect(screen.page.textContent).toContain('ADMIN_KIT.max_length');
  expect(screen.published).not.toHaveBeenCalled();
});
