import { Component, inject } from '@angular/core';
import { IonButton, IonCard, IonCardContent, IonIcon } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { AppliedCoupon } from '#domain/order/order-quote';
import { screenBus } from '#app/bus/screen-bus';
import { LabelService } from '#app/platform/labels/label.service';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { SharedService } from '#app/services/shared/shared.service';
import { CheckoutState } from './checkout.ts';

/** Milliseconds for which the screen stays covered while the shop looks at a code. */
const patience = 30_000;

/** A coupon for this order, as soon as the shop has taken it. */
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
    this.bus.on('coupon-codes:couponCodeApplied', answer => this.couponCodeApplied(answer));
    this.bus.on('coupon-codes:couponCodeNotApplied', why => this.shared.presentResult(why));
    this.bus.onFailure('coupon-codes:verifyCouponCode', () => this.shared.presentFailure());
  }

  protected async openCouponsModal(): Promise<void> {
    const choice = await this.modalPages.ask<{ couponName: string }>('apply-coupons', {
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
    await this.shared.presentLoading(patience, this.labels.labels.ORDER_SUMMARY.verifying_coupon_code);
    const isGstApplicable = this.checkout.payment()?.isGstApplicable ?? true;
    this.bus.publish('coupon-codes:verifyCouponCode', { code, paymentDetails, isGstApplicable });
  }

  private async couponCodeApplied(answer: AppliedCoupon): Promise<void> {
    if (!answer.details.totalCouponDiscount)
      return this.shared.presentResult(this.labels.labels.ORDER_SUMMARY.coupon_not_applicable);
    this.checkout.coupon.set({ ...answer, code: this.couponCode });
    await this.shared.dismissLoading();
  }
}
