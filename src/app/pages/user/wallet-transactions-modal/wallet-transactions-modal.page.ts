import { Component, input } from '@angular/core';
import { ModalHeaderComponent } from '#app/components/ui/modal-header/modal-header.component';
import { WalletBalancesComponent } from '#app/components/wallet/wallet-balances.component';
import { WalletHistoryComponent } from '#app/components/wallet/wallet-history.component';
import { IonContent } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Modal that lists a user's wallet transactions, newest first. */
@Component({
  selector: 'app-wallet-transactions-modal',
  imports: [IonContent, ModalHeaderComponent, TranslatePipe, WalletBalancesComponent, WalletHistoryComponent],
  template: `
    <app-modal-header [headerTxt]="'WALLET_TRANSACTIONS_MODAL.header_text' | translate" />
    <ion-content class="ion-padding">
      <app-wallet-history
        emptyText="WALLET_TRANSACTIONS_MODAL.no_transactions"
        loadingText="WALLET_TRANSACTIONS_MODAL.loading_more_transactions"
        [uid]="uid()"
      >
        <app-wallet-balances
          balanceLabel="WALLET_TRANSACTIONS_MODAL.my_wallet_balance"
          cashbackLabel="WALLET_TRANSACTIONS_MODAL.my_cashback_balance"
          [balance]="balance()"
          [cashback]="cashbackBalance()"
        />
      </app-wallet-history>
    </ion-content>
  `,
})
export default class WalletTransactionsModalPage {
  readonly uid = input.required<string>();
  readonly balance = input(0);
  readonly cashbackBalance = input(0);
}
