import { Component, input, signal, type OnInit } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { WalletTransaction } from '#domain/wallet/wallet-transaction';
import { screenBus } from '#app/bus/screen-bus';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { EmptyStateComponent } from '../ui/empty-state/empty-state.component.ts';
import { LoadMoreComponent, type ListEnd } from '../ui/load-more/load-more.component.ts';
import { LoadingStateComponent } from '../ui/loading-state/loading-state.component.ts';
import { WalletTransactionsComponent } from './wallet-transactions.component.ts';

/** Loads a user's wallet transactions page by page, newest first. Projected content goes above a non-empty list. */
@Component({
  selector: 'app-wallet-history',
  imports: [
    EmptyStateComponent,
    LoadingStateComponent,
    LoadMoreComponent,
    TranslatePipe,
    WalletTransactionsComponent,
  ],
  template: `
    @let rows = transactions();
    @if (!rows) {
      <app-loading-state for="wallet:getWalletTrans" (retry)="load()" />
    } @else if (rows.length) {
      <ng-content />
      <app-wallet-transactions [transactions]="rows" />
      <app-load-more
        [rows]="rows"
        [end]="end()"
        [loadingText]="loadingText() | translate"
        (loadMore)="loadMoreTxns()"
      />
    } @else {
      <app-empty-state icon="wallet-outline" [title]="emptyText() | translate" />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class WalletHistoryComponent implements OnInit {
  readonly uid = input.required<string>();
  readonly emptyText = input.required<LabelKey>();
  readonly loadingText = input.required<LabelKey>();

  protected readonly transactions = signal<WithId<WalletTransaction>[] | undefined>(undefined);
  protected readonly end = signal<ListEnd>('more');

  private readonly bus = screenBus('wallet-history');

  ngOnInit(): void {
    // The page starts the list again after it has changed the wallet.
    this.bus.on('wallet:getWalletTrans', () => this.end.set('more'));
    this.bus.on('wallet:publishWalletTrans', transactions => this.transactions.set(transactions));
    this.bus.on('wallet:noMoreWalletTrans', () => this.end.set('nothing'));
    this.bus.onFailure('wallet:getMoreWalletTrans', () => this.end.set('failure'));
    this.load();
  }

  protected load(): void {
    this.bus.publish('wallet:getWalletTrans', this.uid());
  }

  protected loadMoreTxns(): void {
    this.end.set('more');
    this.bus.publish('wallet:getMoreWalletTrans', this.uid());
  }
}
