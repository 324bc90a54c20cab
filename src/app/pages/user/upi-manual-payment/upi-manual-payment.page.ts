import { Component, inject } from '@angular/core';
import { amountDue } from '#domain/payment/payment-terms';
import { screenBus } from '#app/bus/screen-bus';
import { ManualPayment } from '#app/components/payment/manual-payment';
import { PaymentProofComponent } from '#app/components/payment/payment-proof.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonButton, IonContent, IonFooter, IonToolbar } from '#app/platform/ionic';
import { IonCard, IonCardContent } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationState } from '#app/platform/navigation/navigation-state';
import type { OrderToPay } from '#app/services/order/order-payment.topics';

/** Shows the shop's UPI details and takes a screenshot of the customer's transfer as proof. */
@Component({
  selector: 'app-upi-manual-payment',
  imports: [
    CurrencyPipe,
    EmptyStateComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonFooter,
    IonToolbar,
    PageHeaderComponent,
    PaymentProofComponent,
    TranslatePipe,
  ],
  providers: [ManualPayment],
  templateUrl: './upi-manual-payment.page.html',
  styleUrl: '../../../components/payment/manual-payment.css',
})
export default class UpiManualPaymentPage {
  protected readonly manual = inject(ManualPayment);
  protected readonly state = navigationState<'upi-manual-payment'>();
  protected readonly amount = this.state?.order && amountDue(this.state.order, this.state.order);

  private readonly bus = screenBus('upi-manual-payment-page');

  protected completePayment(order: OrderToPay): void {
    this.bus.publish('order:ac_completeUPIManualPayment', order, this.manual.userScreenShot());
  }
}
