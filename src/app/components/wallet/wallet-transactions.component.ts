import { Component, input } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { WalletTransaction } from '#domain/wallet/wallet-transaction';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonCard } from '#app/platform/ionic-lazy';
import { LocalDatePipe } from '../ui/pipes/local-date.pipe.ts';

/** Lists the credits and debits of a wallet. */
@Component({
  selector: 'app-wallet-transactions',
  imports: [CurrencyPipe, IonCard, LocalDatePipe],
  template: `
    <ion-card>
      <ul>
        @for (transaction of transactions(); track transaction.id) {
          <li>
            <div>
              <bdi>{{ transaction.message }}</bdi>
              @if (transaction.reason) {
                <small>
                  <bdi>{{ transaction.reason }}</bdi>
                </small>
              }
              <small>{{ transaction.createdAt | localDate: 'd MMM yyyy, h:mm:ss a' }}</small>
            </div>
            @if (signs[transaction.type]; as sign) {
              <b class="amount" dir="ltr" [class]="transaction.type">
                {{ sign }}{{ transaction.amount | currency }}
              </b>
            }
          </li>
        }
      </ul>
    </ion-card>
  `,
  styles: `
    :host {
      display: block;
    }
    ion-card {
      margin: 0;
    }
    ul {
      margin: 0;
      padding: 0 var(--page-margin);
    }
    li {
      display: flex;
      align-items: baseline;
      justify-content: space-between;
      gap: var(--space-m);
      padding-block: var(--space-m);
      color: var(--color-text);
      font-size: var(--text-m);
      font-weight: 600;
      overflow-wrap: anywhere;
    }
    li + li {
      border-block-start: 1px solid var(--color-divider);
    }
    small {
      display: block;
      margin-block-start: 2px;
      color: var(--color-text-muted);
      font-size: var(--text-s);
      font-weight: 400;
    }
    b {
      flex: none;
    }
    .credit {
      color: var(--good);
    }
    .debit {
      color: var(--bad);
    }
  `,
})
export class WalletTransactionsComponent {
  readonly transactions = input.required<readonly WithId<WalletTransaction>[]>();

  protected readonly signs = { credit: '+', debit: '−' };
}
