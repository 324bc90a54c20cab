import { CurrencyPipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { IonButton, IonCard, IonCardContent, IonContent, IonInput, IonSpinner } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { Listed } from '#domain/cloud/values';
import type { Coupon } from '#domain/coupon/coupon';
import { dayMeant } from '#domain/time/shop-clock';
import { LocalDatePipe } from '../../../components/dates/local-date.pipe.ts';
import { EmptyStateComponent } from '../../../components/empty-state/empty-state.component.ts';
import { ModalHeaderComponent } from '../../../components/modal-header/modal-header.component.ts';
import { ConfigService } from '../../../platform/config/config.service.ts';
import { modalCloser } from '../../../platform/navigation/modal-closer.ts';
import { CouponCodesService } from '../../../services/coupon-codes/coupon-codes.service.ts';

/** A modal that gives back { couponName } in capitals, or nothing. Whoever opened it has the code checked. */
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
    IonSpinner,
    LocalDatePipe,
    ModalHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './apply-coupons.page.html',
  styleUrl: './apply-coupons.page.css',
})
export default class ApplyCouponsPage {
  protected readonly couponName = signal('');
  /** Undefined while they are being read. */
  protected readonly coupons = signal<readonly Listed<Coupon>[] | undefined>(undefined);

  private readonly closeModal = modalCloser();
  private readonly timeZone = inject(ConfigService).environment.timeZone;
  private readonly codes = inject(CouponCodesService);

  async ionViewWillEnter(): Promise<void> {
    this.coupons.set((await this.codes.getCouponCodesForUser()) ?? []);
  }

  /** By the shop's calendar, wherever the phone is. */
  protected lastDayOf({ validUpto }: Coupon): string {
    return `${dayMeant(validUpto, this.timeZone)}T12:00`;
  }

  protected applyCoupon(name = this.couponName()): void {
    if (name) void this.closeModal({ couponName: name.toUpperCase() });
  }
}
