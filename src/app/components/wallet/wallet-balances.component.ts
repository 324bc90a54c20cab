import { Component, input } from '@angular/core';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonCard } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** A card with the two balances of a wallet. Projected content goes below them. */
@Component({
  selector: 'app-wallet-balances',
  imports: [CurrencyPipe, IonCard, TranslatePipe],
  template: `
    <ion-card>
      <dl>
        <div>
          <dt>{{ balanceLabel() | translate }}</dt>
          <dd class="amount">{{ balance() | currency }}</dd>
        </div>
        <div>
          <dt>{{ cashbackLabel() | translate }}</dt>
          <dd class="amount">{{ cashback() | currency }}</dd>
        </div>
      </dl>
      <ng-content />
    </ion-card>
  `,
  styles: `
    :host {
      display: block;
      margin-block-end: var(--space-m);
    }
    ion-card {
      margin: 0;
    }
    dl {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      margin: var(--space-l) 0;
      text-align: center;
    }
    div {
      display: grid;
      align-content: space-between;
      gap: var(--space-xs);
      padding-inline: var(--space-m);
    }
    div + div {
      border-inline-start: 1px solid var(--color-divider);
    }
    dt {
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
    dd {
      margin: 0;
      color: var(--color-text);
      font-size: var(--text-xl);
      font-weight: 700;
    }
  `,
})
export class WalletBalancesComponent {
  readonly balance = input.required<number>();
  readonly cashback = input.required<number>();
  readonly balanceLabel = input<LabelKey>('USER_WALLET.wallet_balance');
  readonly cashbackLabel = input<LabelKey>('USER_WALLET.cashbacks');
}
