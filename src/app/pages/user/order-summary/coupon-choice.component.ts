import { Component, inject } from '@angular/core';
import { IonButton, IonCard, IonCardContent, IonIcon } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { AppliedCoupon } from '#domain/order/order-quote';
import { screenBus } from '#app/bus/screen-bus';
import { LabelService } from '#app/platform/labels/label.service';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { SharedService } from '#app/services/shared/shared.service';
import { CheckoutState } from './checkout.state.ts';

/** How long the loading overlay stays at most while the server verifies a code. */
const LOADING_TIMEOUT_MS = 30_000;

/** Lets the customer pick a coupon, and applies it to the order once the server has accepted it. */
@Component({
  selector: 'app-coupon-choice',
  imports: [IonButton, IonCard, IonCardContent, IonIcon, TranslatePipe],
  templateUrl: './coupon-choice.component.html',
  styleUrl: './coupon-choice.component.css',
})
export class CouponChoiceComponent {
  protected readonly checkout = inject(CheckoutState);

  private readonly bus = screenBus('order-summary-page');
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  private readonly shared = inject(SharedService);
  private couponCode = '';

  constructor() {
    this.bus.on('coupon-codes:couponCodeApplied', coupon => this.couponCodeApplied(coupon));
    this.bus.on('coupon-codes:couponCodeNotApplied', reason => this.shared.presentResult(reason));
    this.bus.onFailure('coupon-codes:verifyCouponCode', () => this.shared.presentFailure());
  }

  protected async openCouponsModal(): Promise<void> {
    const choice = await this.modalPages.open<{ couponName: string }>('apply-coupons', {
      cssClass: 'apply-coupons-modal',
    });
    if (choice) await this.applyCouponCode(choice.couponName);
  }

  protected removeCouponCode(): void {
    this.checkout.coupon.set(undefined);
  }

  private async applyCouponCode(code: string): Promise<void> {
    const paymentDetails = this.checkout.quote();
    if (!paymentDetails) return;
    this.couponCode = code;
    await this.shared.presentLoading(
      LOADING_TIMEOUT_MS,
      this.labels.labels.ORDER_SUMMARY.verifying_coupon_code,
    );
    const isGstApplicable = this.checkout.payment()?.isGstApplicable ?? true;
    this.bus.publish('coupon-codes:verifyCouponCode', { code, paymentDetails, isGstApplicable });
  }

  private async couponCodeApplied(coupon: AppliedCoupon): Promise<void> {
    if (!coupon.details.totalCouponDiscount)
      return this.shared.presentResult(this.labels.labels.ORDER_SUMMARY.coupon_not_applicable);
    this.checkout.coupon.set({ ...coupon, code: this.couponCode });
    await this.shared.dismissLoading();
  }
}
