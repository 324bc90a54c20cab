import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { isCouponAvailable } from '#domain/coupon/eligibility';
import type { Result } from '#app/bus/bus';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** Lists and verifies discount coupons for customers. */
@Service()
export class CouponCodesService {
  private readonly bus = serviceBus('coupon-codes-service');
  private readonly clock = inject(ServerClock);
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);

  initializeSubscriptions(): void {
    this.bus.on('coupon-codes:verifyCouponCode', request => this.verifyCouponCode(request));
  }

  /** Returns the coupons that the current user can use, newest first; none if coupon listing is disabled. */
  async getCouponCodesForUser(): Promise<WithId<Coupon>[]> {
    const uid = (await this.store.get('uid')) ?? '';
    const coupons = await this.documents.list('features/coupons/codes', newestFirst('createdAt'));
    const shopper = { uid, at: this.clock.now(), timeZone: this.config.environment.timeZone };
    // The server omits the name of coupons restricted to other users.
    return coupons.filter(coupon => coupon.name && isCouponAvailable(coupon, shopper));
  }

  /** Returns whether the coupon allows cash on delivery. A failed read counts as true, so it blocks no order. */
  async checkCODAvailabilityOfCoupon(couponId: string): Promise<boolean> {
    const coupon = await this.errors.guard('coupon-codes-service:checkCODAvailabilityOfCoupon', () =>
      this.documents.read(`features/coupons/codes/${couponId}`),
    );
    return coupon?.codAvailable !== false;
  }

  private async verifyCouponCode(
    request: Topics['coupon-codes:verifyCouponCode'][0],
  ): Promise<Result<'coupon-codes:verifyCouponCode'>> {
    const [userId, language] = await Promise.all([this.store.get('uid'), this.store.get('appLang')]);
    const result = await this.functions.call('orders-verifyCouponCode', {
      ...request,
      userId: userId ?? '',
      language,
    });
    if (result.success === false) this.bus.publish('coupon-codes:couponCodeNotApplied', result.failureMsg);
    else this.bus.publish('coupon-codes:couponCodeApplied', result);
    return result;
  }
}
