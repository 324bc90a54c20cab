import { Component, inject, resource, signal } from '@angular/core';
import type { Coupon } from '#domain/coupon/coupon';
import { parseDateField } from '#domain/time/shop-clock';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonContent } from '#app/platform/ionic';
import { IonCard, IonCardContent, IonInput } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';
import { CouponCodesService } from '#app/services/coupon-codes/coupon-codes.service';

/** Coupon picker modal. Returns `{ couponName }` in upper case, or nothing; the caller verifies the code. */
@Component({
  selector: 'app-apply-coupons',
  imports: [
    CurrencyPipe,
    EmptyStateComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonInput,
    LoadingStateComponent,
    LocalDatePipe,
    ModalHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './apply-coupons.page.html',
  styleUrl: './apply-coupons.page.css',
})
export default class ApplyCouponsPage {
  private readonly closeModal = modalCloser();
  private readonly timeZone = inject(ConfigService).environment.timeZone;
  private readonly couponCodes = inject(CouponCodesService);

  protected readonly couponName = signal('');
  protected readonly coupons = resource({ loader: () => this.couponCodes.getCouponCodesForUser() });

  /** Returns the coupon's last valid day in the shop's time zone, regardless of the device's. */
  protected expiryDate({ validUpto }: Coupon): string {
    return `${parseDateField(validUpto ?? '', this.timeZone)}T12:00`;
  }

  protected applyCoupon(name = this.couponName()): void {
    if (name) void this.closeModal({ couponName: name.toUpperCase() });
  }
}
