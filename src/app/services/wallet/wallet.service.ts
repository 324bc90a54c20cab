import { inject, Injector, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import { readSettings } from '#domain/settings/read-settings';
import type { User } from '#domain/user/user';
import type { WalletTransaction } from '#domain/wallet/wallet-transaction';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { importModule } from '#app/platform/import-module';
import { ErrorLog } from '#app/platform/log/error-log';
import type { TopUp } from './wallet-top-up.ts';

interface TransactionList {
  uid: string;
  rows: WithId<WalletTransaction>[];
}

/** Reads the wallet settings and a user's balances and transactions. Only the server changes a balance. */
@Service()
export class WalletService {
  private readonly bus = serviceBus('wallet-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly injector = inject(Injector);
  private userSubscription: LiveSubscription | undefined;
  private transactions: TransactionList | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('wallet:getWalletSettings', async () =>
      bus.publish('wallet:publishWalletSettings', await readSettings(this.documents, 'settings/wallet')),
    );
    bus.on('wallet:getUserWalletDetails', uid => this.watchUser(uid));
    bus.on('wallet:removeUserWalletDetailsSubs', () => this.userSubscription?.stop());
    bus.on('wallet:getWalletTrans', uid => this.getWalletTrans(uid));
    bus.on('wallet:getMoreWalletTrans', uid => this.getMoreWalletTrans(uid));
    bus.on('wallet:addMoneyWithRazorPay', (_uid, amount, _keyId, method) =>
      this.addMoney({ gateway: 'razorpay', amount, method }),
    );
    bus.on('wallet:addMoneyWithPaytm', (_uid, amount) => this.addMoney({ gateway: 'paytm', amount }));
    bus.on('auth:logoutSuccess', () => {
      this.userSubscription?.stop();
      this.transactions = undefined;
    });
  }

  /** Reads the user once. Returns undefined if the user is missing or the read fails. */
  getUserWalletDetails(uid: string): Promise<WithId<User> | undefined> {
    return this.errors.guard('wallet-service:getUserWalletDetails', () =>
      this.documents.read(`users/${uid}`),
    );
  }

  private async addMoney(topUp: TopUp): Promise<boolean> {
    // Keeps the checkout code out of the initial bundle.
    const { WalletTopUp } = await importModule(() => import('./wallet-top-up.ts'));
    return this.injector.get(WalletTopUp).addMoney(topUp);
  }

  private watchUser(uid: string): Promise<void> {
    this.userSubscription?.stop();
    return new Promise((resolve, reject) => {
      const publish = (user: WithId<User> | undefined) => {
        resolve();
        this.bus.publish('wallet:publishUserWalletDetails', user);
      };
      this.userSubscription = this.documents.watchOne(`users/${uid}`, publish, reject);
    });
  }

  private async getWalletTrans(uid: string): Promise<void> {
    const list: TransactionList = { uid, rows: [] };
    this.transactions = list;
    list.rows = await this.readPage(uid);
    if (this.transactions === list) this.bus.publish('wallet:publishWalletTrans', list.rows);
  }

  private async getMoreWalletTrans(uid: string): Promise<void> {
    const list = this.transactions;
    const rows = list?.uid === uid ? list.rows : [];
    const last = rows.at(-1);
    const page = last ? await this.readPage(uid, last) : [];
    // Drops the page if another list was started, or a concurrent request has already appended it.
    if (last && (this.transactions !== list || list?.rows !== rows)) return;
    const allRows = [...rows, ...page];
    if (list && page.length) list.rows = allRows;
    else this.bus.publish('wallet:noMoreWalletTrans');
    this.bus.publish('wallet:publishWalletTrans', allRows);
  }

  private readPage(uid: string, last?: WithId<WalletTransaction>): Promise<WithId<WalletTransaction>[]> {
    return this.documents.list(`users/${uid}/walletTransactions`, {
      ...newestFirst('createdAt'),
      limit: this.config.environment.scrollLimit,
      ...(last && { after: [last.createdAt, last.id] }),
    });
  }
}
