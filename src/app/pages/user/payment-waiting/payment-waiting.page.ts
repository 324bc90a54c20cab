import { Component, input, type Signal } from '@angular/core';
import { gatewayFacts } from '#domain/payment/gateways';
import type { PaymentRequest } from '#domain/payment/payment-attempt';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonButton, IonSpinner } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** The sheet that is shown while a gateway's page is open in another tab. `GatewayCheckout` opens and closes it. */
@Component({
  selector: 'app-payment-waiting',
  imports: [CurrencyPipe, IonButton, IonSpinner, TranslatePipe],
  template: `
    @if (request(); as request) {
      <ion-spinner name="crescent" aria-hidden="true" />
      <h2>{{ 'PAYMENT.waiting_for_payment' | translate }}</h2>
      <p>
        <b class="amount">{{ request.amount | currency }}</b>
        · {{ gatewayFacts[request.gateway].title }}
      </p>
      @if (hasEnded()?.()) {
        <p role="status">{{ 'PAYMENT.not_confirmed_yet' | translate }}</p>
      } @else {
        <ion-button size="large" (click)="openPage()?.()">
          {{ 'PAYMENT.open_payment_page' | translate }}
        </ion-button>
      }
    }
    <ion-button class="closes-modal" fill="clear" (click)="close()">
      <span class="sentence-case">{{ (hasEnded()?.() ? 'SHARED.close' : 'SHARED.cancel') | translate }}</span>
    </ion-button>
  `,
  styles: `
    :host {
      justify-content: start;
      gap: var(--space-s);
      padding: 32px 24px max(var(--space-l), var(--ion-safe-area-bottom, 0px));
      text-align: center;
    }
    ion-spinner {
      inline-size: 44px;
      block-size: 44px;
      margin-inline: auto;
    }
    h2 {
      margin-block: var(--space-s) 0;
      font-size: var(--text-l);
      font-weight: 700;
    }
    p {
      margin-block: 0 var(--space-m);
      color: var(--color-text-secondary);
    }
    b {
      color: var(--color-text);
    }
  `,
})
export default class PaymentWaitingPage {
  readonly request = input<PaymentRequest>();
  /** The customer has left the gateway's page, but the bank has not decided. */
  readonly hasEnded = input<Signal<boolean>>();
  readonly openPage = input<() => unknown>();

  protected readonly close = modalCloser();
  protected readonly gatewayFacts = gatewayFacts;
}
