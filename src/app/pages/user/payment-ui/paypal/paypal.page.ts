import { Component, input } from '@angular/core';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { modalCloser } from '#app/platform/navigation/modal-closer';

/** The PayPal modal. Closes with `true` if the customer goes on to PayPal's page. */
@Component({
  selector: 'app-paypal',
  imports: [CurrencyPipe, IonButton, IonIcon, ModalHeaderComponent, TranslatePipe],
  template: `
    <app-modal-header [headerTxt]="'PAYMENT.make_payment' | translate" />
    <p>
      {{ 'AUTO_CONFIRM_PAYMENT.you_pay' | translate }}
      <b class="amount">{{ amount() | currency }}</b>
    </p>
    <ion-button size="large" (click)="close(true)">
      <ion-icon slot="start" name="logo-paypal" aria-hidden="true" />
      {{ 'SHARED.paypal' | translate }}
    </ion-button>
  `,
  styles: `
    p {
      display: flex;
      justify-content: space-between;
      margin: var(--space-l) var(--page-margin);
      font-size: var(--text-l);
    }
    ion-button {
      margin: 0 var(--page-margin) max(var(--space-l), var(--ion-safe-area-bottom, 0px));
    }
  `,
})
export default class PaypalPage {
  readonly amount = input<number>();

  protected readonly close = modalCloser();
}
