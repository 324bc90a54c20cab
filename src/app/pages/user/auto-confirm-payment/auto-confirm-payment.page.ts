import { Component, inject } from '@angular/core';
import { PaymentFlow } from '#app/components/payment/payment-flow';
import { PaymentFormComponent } from '#app/components/payment/payment-form.component';
import type { PaymentModeRow } from '#app/components/payment/payment-modes';
import { PaymentState } from '#app/components/payment/payment.state';
import { WalletFooterComponent } from '#app/components/payment/wallet-footer.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonContent } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { navigationStateReader } from '#app/platform/navigation/navigation-state';
import { OrderPaymentResults } from '#app/services/order/order-payment-results';
import { OrderPayments } from '#app/services/order/order-payments';
import type { OrderAwaitingPayment } from '#app/services/order/order.topics';

/** Takes the payment of a new order in a shop that confirms orders automatically. The order is not stored yet. */
@Component({
  selector: 'app-auto-confirm-payment',
  imports: [IonContent, PageHeaderComponent, PaymentFormComponent, TranslatePipe, WalletFooterComponent],
  providers: [PaymentFlow, PaymentState],
  template: `
    <app-page-header
      backBtn
      backRoute="order-summary"
      [headerTxt]="state.order() ? ('AUTO_CONFIRM_PAYMENT.header_text' | translate) : ''"
    />
    <ion-content class="ion-padding">
      @if (state.order()) {
        <app-payment-form (modePicked)="onClickPaymentMode($event)" />
      }
    </ion-content>
    <app-wallet-footer
      [text]="'AUTO_CONFIRM_PAYMENT.place_order' | translate"
      (modePicked)="onClickPaymentMode($event)"
    />
  `,
})
export default class AutoConfirmPaymentPage {
  protected readonly state = inject(PaymentState);

  private readonly flow = inject(PaymentFlow);
  private readonly labels = inject(LabelService);
  private readonly payments = inject(OrderPayments);
  private readonly results = inject(OrderPaymentResults);
  private readonly readState = navigationStateReader<'auto-confirm-payment'>();
  private received = this.readState();

  ionViewWillEnter(): void {
    // The page can still be in the stack, with an earlier order, when the next one is to be paid. Going back passes none.
    const next = this.readState();
    if (next?.orderData) this.received = next;
    const { orderData, isCodAvailableForCoupon = true } = this.received ?? {};
    this.state.isCodAvailableForCoupon.set(isCodAvailableForCoupon);
    if (orderData) void this.openOrder(orderData);
  }

  private async openOrder(order: OrderAwaitingPayment): Promise<void> {
    void this.state.open(order);
    const orderId = await this.payments.findOrderNumber(order);
    if (orderId) await this.results.leavePaymentPage('order-payment', { state: { orderId } });
  }

  protected onClickPaymentMode(row: PaymentModeRow): Promise<void> {
    const { cart_updated_alert } = this.labels.labels.SHARED;
    return this.flow.pay(row, {
      onOrderChanged: () => this.results.presentCartChange(cart_updated_alert),
    });
  }
}
