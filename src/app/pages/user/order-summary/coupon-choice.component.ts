import { Component, effect, inject, signal, untracked } from '@angular/core';
import type { OrderQuote } from '#domain/order/order-quote';
import { Bus } from '#app/bus/bus';
import { type FieldError, FieldErrorComponent } from '#app/components/ui/field-error/field-error.component';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { IonCard, IonCardContent } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { CheckoutState } from './checkout.state.ts';

/** Lets the customer pick a coupon, and applies it to the order once the server has accepted it. */
@Component({
  selector: 'app-coupon-choice',
  imports: [
    FieldErrorComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonIcon,
    RichLabelComponent,
    TranslatePipe,
  ],
  templateUrl: './coupon-choice.component.html',
  styleUrl: './coupon-choice.component.css',
})
export class CouponChoiceComponent {
  protected readonly checkout = inject(CheckoutState);
  protected readonly error = signal<FieldError | undefined>(undefined);

  private readonly bus = inject(Bus);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);

  constructor() {
    // Another quote has other prices, to which the coupon may not apply.
    effect(() => {
      const [code, quote] = [this.checkout.couponCode(), this.checkout.quote()];
      if (code && quote) untracked(() => void this.verify(code, quote));
    });
  }

  protected async openCouponsModal(): Promise<void> {
    const choice: { couponName: string } | undefined = await this.modalPages.open('apply-coupons', {
      cssClass: 'apply-coupons-modal',
    });
    if (!choice || !this.checkout.quote()) return;
    await this.dialogs.presentLoading(0, this.labels.labels.ORDER_SUMMARY.verifying_coupon_code);
    this.checkout.choices.update({ couponCode: choice.couponName });
  }

  protected removeCouponCode(): void {
    this.checkout.choices.update({ couponCode: undefined });
    this.error.set(undefined);
  }

  private async verify(code: string, quote: OrderQuote): Promise<void> {
    const { checkout } = this;
    this.error.set(undefined);
    const isGstApplicable = checkout.payment()?.isGstApplicable ?? true;
    const { result } = await this.bus.request('coupon-codes:verifyCouponCode', {
      code,
      paymentDetails: quote,
      isGstApplicable,
    });
    await this.dialogs.dismissLoading();
    if (code !== checkout.couponCode() || quote !== checkout.quote()) return;
    const { ORDER_SUMMARY, SHARED } = this.labels.labels;
    // The coupon stays until the server rejects it, or the customer would pay the price without it.
    if (!result) return this.error.set({ field: 'coupon', message: SHARED.some_issue_msg });
    if (result.success && result.details.totalCouponDiscount)
      return checkout.acceptedCoupon.set({ ...result, code, quote });
    checkout.choices.update({ couponCode: undefined });
    const message = result.success ? ORDER_SUMMARY.coupon_not_applicable : result.failureMsg;
    this.error.set({ field: 'coupon', message });
  }
}
