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
  /** The code that was chosen last. */
  private code = '';

  constructor() {
    effect(() => {
      const [code, quote] = [this.checkout.couponCodeToRestore(), this.checkout.quote()];
      if (code && quote) untracked(() => void this.verify(code, quote));
    });
  }

  protected async openCouponsModal(): Promise<void> {
    const choice: { couponName: string } | undefined = await this.modalPages.open('apply-coupons', {
      cssClass: 'apply-coupons-modal',
    });
    const quote = this.checkout.quote();
    if (!choice || !quote) return;
    await this.dialogs.presentLoading(0, this.labels.labels.ORDER_SUMMARY.verifying_coupon_code);
    await this.verify(choice.couponName, quote);
    await this.dialogs.dismissLoading();
  }

  protected removeCouponCode(): void {
    this.checkout.coupon.set(undefined);
    this.checkout.couponCodeToRestore.set('');
    this.error.set(undefined);
  }

  private async verify(code: string, paymentDetails: OrderQuote): Promise<void> {
    const { checkout } = this;
    this.code = code;
    this.error.set(undefined);
    const isGstApplicable = checkout.payment()?.isGstApplicable ?? true;
    const { result } = await this.bus.request('coupon-codes:verifyCouponCode', {
      code,
      paymentDetails,
      isGstApplicable,
    });
    if (code !== this.code || paymentDetails !== checkout.quote()) return;
    const { ORDER_SUMMARY, SHARED } = this.labels.labels;
    // An applied coupon stays until the server rejects it, or the customer would pay the price without it.
    if (!result) return this.error.set({ field: 'coupon', message: SHARED.some_issue_msg });
    checkout.couponCodeToRestore.set('');
    if (!result.success) this.error.set({ field: 'coupon', message: result.failureMsg });
    else if (result.details.totalCouponDiscount) checkout.coupon.set({ ...result, code });
    else this.error.set({ field: 'coupon', message: ORDER_SUMMARY.coupon_not_applicable });
  }
}
