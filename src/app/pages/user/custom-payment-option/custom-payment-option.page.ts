import { Component, inject, signal } from '@angular/core';
import { amountDue } from '#domain/payment/payment-terms';
import { MAX_PAYMENT_PROOF_CHARACTERS } from '#domain/settings/payment-settings';
import { screenBus } from '#app/bus/screen-bus';
import { ManualPayment } from '#app/components/payment/manual-payment';
import { PaymentProofComponent } from '#app/components/payment/payment-proof.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { findExcessLength } from '#app/components/ui/field-error/excess-length';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonButton, IonContent, IonFooter, IonToolbar } from '#app/platform/ionic';
import { IonCard, IonCardContent, IonTextarea } from '#app/platform/ionic-lazy';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';

/** Shows the shop's own payment option and takes a text or an image as proof. */
@Component({
  selector: 'app-custom-payment-option',
  imports: [
    CurrencyPipe,
    EmptyStateComponent,
    FieldErrorComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonTextarea,
    IonToolbar,
    PageHeaderComponent,
    PaymentProofComponent,
    TranslatePipe,
  ],
  providers: [ManualPayment],
  templateUrl: './custom-payment-option.page.html',
  styleUrl: '../../../components/payment/manual-payment.css',
})
export default class CustomPaymentOptionPage {
  protected readonly manual = inject(ManualPayment);
  protected readonly state = navigationState<'custom-payment-option'>();
  protected readonly amount = this.state?.order && amountDue(this.state.order, this.state.order);
  protected readonly textDetails = signal('');
  protected readonly error = signal<FieldError<'text' | 'image'> | undefined>(undefined);

  private readonly bus = screenBus('custom-payment-option-page');
  private readonly labels = inject(LabelService);

  protected setText(text: string): void {
    this.textDetails.set(text);
    this.error.set(undefined);
  }

  protected completePayment(): void {
    const { order, customOption: option } = this.state ?? {};
    if (!order || !option) return;
    const { add_text_alert, upload_img_alert } = this.labels.labels.CUSTOM_PAYMENT_OPTION;
    const [textDetails, image] = [this.textDetails(), this.manual.userScreenShot()];
    if (option.textMandatory && !textDetails)
      return this.error.set({ field: 'text', message: add_text_alert });
    const message = findExcessLength(this.labels, textDetails, MAX_PAYMENT_PROOF_CHARACTERS);
    if (message) return this.error.set({ field: 'text', message });
    if (option.imageMandatory && !image) return this.error.set({ field: 'image', message: upload_img_alert });
    this.bus.publish('order:ac_completeCustomOptionPayment', order, {
      textDetails,
      image,
      optionName: option.name,
    });
  }
}
