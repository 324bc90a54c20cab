import { Component, input, signal, type OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import type { WithId } from '#domain/cloud/values';
import type { WalletTransaction } from '#domain/wallet/wallet-transaction';
import { screenBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadMoreComponent, type ListEnd } from '#app/components/ui/load-more/load-more.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { WalletBalancesComponent } from '#app/components/wallet/wallet-balances.component';
import { WalletTransactionsComponent } from '#app/components/wallet/wallet-transactions.component';

/** Modal that lists a user's wallet transactions, newest first. */
@Component({
  selector: 'app-wallet-transactions-modal',
  imports: [
    EmptyStateComponent,
    IonContent,
    LoadingStateComponent,
    LoadMoreComponent,
    ModalHeaderComponent,
    TranslatePipe,
    WalletBalancesComponent,
    WalletTransactionsComponent,
  ],
  template: `
    <app-modal-header [headerTxt]="'WALLET_TRANSACTIONS_MODAL.header_text' | translate" />
    <ion-content class="ion-padding">
      @let rows = transactions();
      @if (!rows) {
        <app-loading-state for="wallet:getWalletTrans" (retry)="load()" />
      } @else if (rows.length) {
        <app-wallet-balances
          balanceLabel="WALLET_TRANSACTIONS_MODAL.my_wallet_balance"
          cashbackLabel="WALLET_TRANSACTIONS_MODAL.my_cashback_balance"
          [balance]="balance()"
          [cashback]="cashbackBalance()"
        />
        <app-wallet-transactions [transactions]="rows" />
        <app-load-more
          [rows]="rows"
          [end]="end()"
          [loadingText]="'WALLET_TRANSACTIONS_MODAL.loading_more_transactions' | translate"
          (loadMore)="loadMoreTxns()"
        />
      } @else {
        <app-empty-state
          icon="wallet-outline"
          [title]="'WALLET_TRANSACTIONS_MODAL.no_transactions' | translate"
        />
      }
    </ion-content>
  `,
})
export default class WalletTransactionsModalPage implements OnInit {
  readonly uid = input.required<string>();
  readonly balance = input(0);
  readonly cashbackBalance = input(0);

  protected readonly transactions = signal<WithId<WalletTransaction>[] | undefined>(undefined);
  protected readonly end = signal<ListEnd>('more');

  private readonly bus = screenBus('wallet-transactions-modal-page');

  ngOnInit(): void {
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
