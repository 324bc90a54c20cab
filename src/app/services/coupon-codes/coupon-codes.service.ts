import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { isCouponAvailable } from '#domain/coupon/eligibility';
import type { CouponResult } from '#domain/order/order-quote';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import { ConfigService } from '#app/platform/config/config.service';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';

/** Codes that make an order cheaper. */
@Service()
export class CouponCodesService {
  private readonly bus = serviceBus('coupon-codes-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly functions = inject(Functions);
  private readonly store = inject(LocalStore);

  initializeSubscriptions(): void {
    this.bus.on('coupon-codes:verifyCouponCode', request => this.verifyCouponCode(request));
  }

  /**
   * What the person with this phone can use, newest first; none where the shop keeps its codes to itself. Undefined when
   * it could not be read.
   */
  getCouponCodesForUser(): Promise<WithId<Coupon>[] | undefined> {
    return this.errors.guard('coupon-codes-service:getCouponCodesForUser', async () => {
      const uid = (await this.store.get('uid')) ?? '';
      const coupons = await this.documents.list<Coupon>('features/coupons/codes', newestFirst('createdAt'));
      const shopper = { uid, at: new Date(), timeZone: this.config.environment.timeZone };
      // Of those that are for others the shop tells no name.
      return coupons.filter(coupon => coupon.name && isCouponAvailable(coupon, shopper));
    });
  }

  /** May an order with this coupon be paid on delivery? Nobody is kept from it because the shop could not be asked. */
  async checkCODAvailabilityOfCoupon(couponId: string): Promise<boolean> {
    const coupon = await this.errors.guard('coupon-codes-service:checkCODAvailabilityOfCoupon', () =>
      this.documents.read<Coupon>(`features/coupons/codes/${couponId}`),
    );
    return coupon?.codAvailable !== false;
  }

  private async verifyCouponCode(request: Topics['coupon-codes:verifyCouponCode'][0]): Promise<void> {
    const [userId, language] = await Promise.all([this.store.get('uid'), this.store.get('appLang')]);
    const answer = await this.functions.call<CouponResult>('orders-verifyCouponCode', {
      ...request,
      userId: userId ?? '',
      language,
    });
    if (answer.success === false) this.bus.publish('coupon-codes:couponCodeNotApplied', answer.failureMsg);
    else this.bus.publish('coupon-codes:couponCodeApplied', answer);
  }
}
