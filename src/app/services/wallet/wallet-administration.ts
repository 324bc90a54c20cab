import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import { newestFirst } from '#domain/cloud/query';
import { roundMoney } from '#domain/pricing/round-money';
import type { CashbackRule } from '#domain/wallet/cashback-rule';
import { serviceBus } from '#app/bus/service-bus';
import type { Topics } from '#app/bus/topics';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { UnconfirmedRequests } from '#app/platform/cloud/unconfirmed-requests';
import { LabelService } from '#app/platform/labels/label.service';
import { MoneyFormat } from '#app/platform/labels/money-format';
import { LocalStore } from '#app/platform/storage/local-store';
import type { CashbackInput } from './wallet.topics.ts';

const CASHBACKS = 'settings/wallet/cashbacks';

/** Saves the wallet settings and cashback rules, and credits or charges a customer's wallet. */
@Service()
export class WalletAdministration {
  private readonly bus = serviceBus('wallet-service');
  private readonly documents = inject(Documents);
  private readonly functions = inject(Functions);
  private readonly labels = inject(LabelService);
  private readonly money = inject(MoneyFormat);
  private readonly store = inject(LocalStore);
  private cashbackSubscription: LiveSubscription | undefined;
  private readonly unconfirmed = new UnconfirmedRequests();

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('wallet:saveWalletSettings', async changes => {
      await this.documents.merge('settings/wallet', changes);
      bus.publish('wallet:saveWalletSettingsSuccess');
    });
    bus.on('wallet:getCashbackList', () => this.getCashbackList());
    bus.on('wallet:removeCashbackSubs', () => this.cashbackSubscription?.stop());
    bus.on('wallet:addNewCashback', rule => this.addNewCashback(rule));
    bus.on('wallet:deleteCashback', async id => {
      await this.documents.delete(`${CASHBACKS}/${id}`);
      bus.publish('wallet:deleteCashbackSuccess');
    });
    bus.on('wallet:addMoneyToSingleUserWallet', (...args) => this.addMoneyToSingleUserWallet(...args));
    bus.on('wallet:chargeUser', (...args) => this.chargeUser(...args));
  }

  private getCashbackList(): Promise<void> {
    this.cashbackSubscription?.stop();
    const list = this.documents.watchWithFirstResult(CASHBACKS, newestFirst('createdAt'), rules =>
      this.bus.publish('wallet:publishCashbackList', rules),
    );
    this.cashbackSubscription = list;
    return list.firstResult;
  }

  private async addNewCashback({ orderAmnt, cashback, perUser }: CashbackInput): Promise<void> {
    const terms = {
      orderAmount: roundMoney(Number(orderAmnt)),
      cashback: roundMoney(Number(cashback)),
      perUser: Number(perUser),
    };
    await this.unconfirmed.send(['cashback', terms], async id => {
      const path = `${CASHBACKS}/${id}` as const;
      const rule: CashbackRule = { createdAt: new Date(), ...terms };
      // The server accepts no second write of a rule.
      if (!(await this.documents.read(path))) await this.documents.set(path, rule);
    });
    this.bus.publish('wallet:addNewCashbackSuccess');
  }

  private async addMoneyToSingleUserWallet(
    ...[amount, uid, type]: Topics['wallet:addMoneyToSingleUserWallet']
  ): Promise<string> {
    const { status: isDone } = await this.unconfirmed.send(['credit', amount, uid, type], async txnId => {
      const storeName = (await this.store.get('storeInfo'))?.storeName ?? '';
      return this.functions.call('wallet-addMoneyToSingleUserWallet', {
        uid,
        amount,
        type,
        storeName,
        txnId,
      });
    });
    const message = isDone
      ? this.labels.get('WALLET_SERVICE.added_to_user_wallet_successfully', {
          amount: this.money.format(amount),
        })
      : this.labels.labels.WALLET_SERVICE.problem_in_adding_money;
    this.bus.publish('wallet:addMoneyToSingleUserWalletSuccess', message, isDone);
    if (!isDone) throw new ApiError('conflict');
    return message;
  }

  private async chargeUser(...[charge, uid]: Topics['wallet:chargeUser']): Promise<string> {
    const amount = roundMoney(Number(charge.amount));
    const { status: isDone } = await this.unconfirmed.send(['charge', amount, uid, charge.msg], txnId =>
      this.functions.call('wallet-chargeUser', { uid, amount, message: charge.msg, txnId }),
    );
    const message = isDone
      ? this.labels.get('WALLET_SERVICE.deducted_user_wallet_success', { amount: this.money.format(amount) })
      : this.labels.labels.WALLET_SERVICE.problem_in_deducting_money;
    this.bus.publish('wallet:chargeUserSuccess', message, isDone);
    if (!isDone) throw new ApiError('conflict');
    return message;
  }
}
