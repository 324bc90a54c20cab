import { Component, inject, input, output } from '@angular/core';
import { IonButton, IonFooter, IonIcon, IonToolbar } from '#app/platform/ionic';
import { walletRow, type PaymentModeRow } from './payment-modes.ts';
import { PaymentState } from './payment.state.ts';

/** The footer of a payment page. It appears once the balances cover the whole order. */
@Component({
  selector: 'app-wallet-footer',
  imports: [IonButton, IonFooter, IonIcon, IonToolbar],
  template: `
    @if (state.orderToPay() && state.remaining() <= 0) {
      <ion-footer>
        <ion-toolbar>
          <ion-button expand="block" size="large" (click)="modePicked.emit(walletRow)">
            {{ text() }}
            <ion-icon slot="end" name="arrow-forward" aria-hidden="true" />
          </ion-button>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class WalletFooterComponent {
  readonly text = input.required<string>();
  readonly modePicked = output<PaymentModeRow>();

  protected readonly state = inject(PaymentState);
  protected readonly walletRow = walletRow;
}
