import { CouponCodesService } from '#app/services/coupon-codes/coupon-codes.service';
import { openScreen } from '../../testing/open-screen.ts';
import ApplyCouponsPage from './apply-coupons.page.ts';

it('does not say that there are no coupons if they could not be read, and reads them again', async () => {
  const getCouponCodesForUser = vi.fn().mockRejectedValueOnce(new Error('failed')).mockResolvedValue([]);
  const { find, press } = await openScreen(ApplyCouponsPage, {
    providers: [{ provide: CouponCodesService, useValue: { getCouponCodesForUser } }],
  });
  expect(find('app-empty-state').textContent).toContain('SHARED.some_issue_msg');
  await press('app-loading-state ion-button');
  expect(find('app-empty-state').textContent).toContain('APPLY_COUPONS.no_coupons_available');
});
