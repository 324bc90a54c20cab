/*
 * Shows the amounts of one rule and reports two wishes of the user, without acting on either
 * itself. The bin in the header emits delete, and pressing the amounts emits edit. The title is
 * built from the label and the position, and is repeated in the label of the bin, so that a screen
 * reader can tell the bins of several rows apart.
 */
import { Component, input, output } from '@angular/core';
import type { CashbackRule } from '#domain/wallet/cashback-rule';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** One row of the list of cashback rules. */
@Component({
  selector: 'app-cashback-rule',
  imports: [CurrencyPipe, IonButton, IonIcon, TranslatePipe],
  host: { role: 'listitem' },
  template: `
    @let title = ('WALLET_SETTINGS.cashback' | translate) + ' ' + position();
    <header>
      <h2>{{ title }}</h2>
      <ion-button
        fill="clear"
        color="medium"
        [attr.aria-label]="('SHARED.delete' | translate) + ': ' + title"
        (click)="delete.emit()"
      >
        <ion-icon slot="icon-only" name="trash-outline" aria-hidden="true" />
      </ion-button>
    </header>
    <button type="button" class="bare-button" (click)="edit.emit()">
      <span>
        {{ 'WALLET_SETTINGS.order_amount' | translate }}
        <b class="amount">{{ rule().orderAmount | currency }}</b>
      </span>
      <span>
        {{ 'WALLET_SETTINGS.cashback' | translate }}
        <b class="amount">{{ rule().cashback | currency }}</b>
      </span>
      <span>
        {{ 'WALLET_SETTINGS.no_of_times_cashback_issued_to_a_user' | translate }}
        <b class="amount">{{ rule().perUser }}</b>
      </span>
    </button>
  `,
  styles: `
    :host {
      display: block;
      padding: var(--space-xs) var(--page-margin) var(--page-margin);
    }
    :host(:not(:first-child)) {
      border-block-start: 1px solid var(--color-divider);
    }
    header,
    span {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-m);
    }
    h2 {
      margin: 0;
      font-size: var(--text-m);
      font-weight: 700;
    }
    ion-button {
      margin: 0;
      margin-inline-end: calc(-1 * var(--space-m));
    }
    button {
      display: grid;
      grid-template-columns: 1fr;
      gap: var(--space-s);
      inline-size: 100%;
      color: var(--color-text-secondary);
      text-align: start;
      cursor: default;
    }
    b {
      color: var(--color-text);
    }
  `,
})
export class CashbackRuleComponent {
  /**
   * Read only for display. Both amounts go through the currency pipe, while the count per user is
   * printed as a plain number.
   */
  readonly rule = input.required<CashbackRule>();
  /** Counted from 1. */
  readonly position = input.required<number>();
  /**
   * Carries no value, so the parent must bind it per row to know which rule is meant. It is
   * emitted by a press anywhere on the amounts.
   */
  readonly edit = output();
  /**
   * Emitted at once, without asking the user. A confirmation is up to the parent, which also has
   * to remove the row.
   */
  readonly delete = output();
}
