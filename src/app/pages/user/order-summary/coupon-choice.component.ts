import { Component, effect, inject, signal, untracked } from '@angular/core';
import type { AppliedCoupon, OrderQuote } from '#domain/order/order-quote';
import { screenBus } from '#app/bus/screen-bus';
import { type FieldError, FieldErrorComponent } from '#app/components/ui/field-error/field-error.component';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { IonCard, IonCardContent } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { CheckoutState } from './checkout.state.ts';

/** How long the loading overlay stays at most while the server verifies a code. */
const LOADING_TIMEOUT_MS = 30_000;

/** Lets the customer pick a coupon, and applies it to the order once the server has accepted it. */
@Component({
  selector: 'app-coupon-choice',
  imports: [FieldErrorComponent, IonButton, IonCard, IonCardContent, IonIcon, TranslatePipe],
  templateUrl: './coupon-choice.component.html',
  styleUrl: './coupon-choice.component.css',
})
export class CouponChoiceComponent {
  protected readonly checkout = inject(CheckoutState);
  protected readonly error = signal<FieldError | undefined>(undefined);

  private readonly bus = screenBus('order-summary-page');
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly modalPages = inject(ModalPages);
  /** The request whose response is awaited. */
  private pending: { code: string; quote: OrderQuote } | undefined;

  constructor() {
    this.bus.on('coupon-codes:couponCodeApplied', coupon =>
      coupon.details.totalCouponDiscount
        ? this.finishVerification(coupon)
        : this.finishVerification(this.labels.labels.ORDER_SUMMARY.coupon_not_applicable),
    );
    this.bus.on('coupon-codes:couponCodeNotApplied', reason => this.finishVerification(reason));
    this.bus.onFailure('coupon-codes:verifyCouponCode', () =>
      this.finishVerification(this.labels.labels.SHARED.some_issue_msg),
    );
    effect(() => {
      const [code, quote] = [this.checkout.couponCodeToRestore(), this.checkout.quote()];
      if (code && quote) untracked(() => this.verify(code, quote));
    });
  }

  protected async openCouponsModal(): Promise<void> {
    const choice: { couponName: string } | undefined = await this.modalPages.open('apply-coupons', {
      cssClass: 'apply-coupons-modal',
    });
    const quote = this.checkout.quote();
    if (!choice || !quote) return;
    await this.dialogs.presentLoading(
      LOADING_TIMEOUT_MS,
      this.labels.labels.ORDER_SUMMARY.verifying_coupon_code,
    );
    this.verify(choice.couponName, quote);
  }

  protected removeCouponCode(): void {
    this.checkout.coupon.set(undefined);
  }

  private verify(code: string, quote: OrderQuote): void {
    this.pending = { code, quote };
    this.error.set(undefined);
    const isGstApplicable = this.checkout.payment()?.isGstApplicable ?? true;
    this.bus.publish('coupon-codes:verifyCouponCode', { code, paymentDetails: quote, isGstApplicable });
  }

  /** `result` is the accepted coupon, or the reason why it was rejected. */
  private async finishVerification(result: AppliedCoupon | string): Promise<void> {
    const { pending, checkout } = this;
    await this.dialogs.dismissLoading();
    if (!pending || pending.quote !== checkout.quote()) return;
    if (typeof result === 'string') this.error.set({ field: 'coupon', message: result });
    else checkout.coupon.set({ ...result, code: pending.code });
    checkout.couponCodeToRestore.set('');
  }
}
