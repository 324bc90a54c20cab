/*
 * Shows the wallet balances and takes an amount to add through one of several payment modes.
 * Balances and settings arrive over the bus after each entry, while the gateways are loaded by a
 * direct call; modes are offered only once both the settings and the gateways are known. Choosing
 * a mode checks the amount against the balance and the limit, then sends one request and waits for
 * its outcome. The stored uid ties the messages and payments to the current user, so it is read
 * before anything is loaded.
 */
import { Component, computed, DEFAULT_CURRENCY_CODE, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { RazorpayMethod } from '#domain/payment/payment-attempt';
import { roundMoney } from '#domain/pricing/round-money';
import type { User } from '#domain/user/user';
import { activePageBus } from '#app/bus/screen-bus';
import { FieldErrorComponent, type FieldError } from '#app/components/ui/field-error/field-error.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { CurrencySymbolPipe } from '#app/components/ui/price/currency-symbol.pipe';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { WalletBalancesComponent } from '#app/components/wallet/wallet-balances.component';
import { IonContent, IonIcon, IonItem, IonLabel } from '#app/platform/ionic';
import { IonCard, IonCardContent, IonInput } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ErrorLog } from '#app/platform/log/error-log';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { serverValue } from '#app/platform/signals/server-value';
import { LocalStore } from '#app/platform/storage/local-store';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { PaymentOptions, type OfferedPayments } from '#app/services/payment/payment-options';
import { WalletTopUp } from '#app/services/wallet/wallet-top-up';

/**
 * Paytm is a gateway of its own, whereas every other mode is a method within Razorpay.
 */
type TopUpMode = 'paytm' | RazorpayMethod;

/**
 * The order here is the order on the page, since filtering keeps it.
 */
const topUpModes: readonly { mode: TopUpMode; title: LabelKey; icon: string }[] = [
  { mode: 'paytm', title: 'SHARED.paytm', icon: 'phone-portrait-outline' },
  { mode: 'card', title: 'SHARED.credit_debit_cards', icon: 'card-outline' },
  { mode: 'wallet', title: 'SHARED.wallets', icon: 'wallet-outline' },
  { mode: 'upi', title: 'SHARED.upi', icon: 'phone-portrait-outline' },
  { mode: 'netbanking', title: 'SHARED.netbanking', icon: 'business-outline' },
];

/** Shows the user's balances and lets them add money. */
@Component({
  selector: 'app-user-wallet',
  imports: [
    CurrencyPipe,
    CurrencySymbolPipe,
    FieldErrorComponent,
    IonCard,
    IonCardContent,
    IonContent,
    IonIcon,
    IonInput,
    IonItem,
    IonLabel,
    LoadingStateComponent,
    PageHeaderComponent,
    TranslatePipe,
    WalletBalancesComponent,
  ],
  templateUrl: './user-wallet.page.html',
  styleUrl: './user-wallet.page.css',
})
export default class UserWalletPage {
  protected readonly defaultAmounts = [200, 500, 1000];
  protected readonly currencyCode = inject(DEFAULT_CURRENCY_CODE);
  /** Undefined while loading. */
  protected readonly wallet = signal<{ balance: number; cashback: number } | undefined>(undefined);
  /** As typed. */
  protected readonly amountText = signal('');
  /**
   * Empty text gives 0, which validation rejects, so the template can use this number at any time
   * without it being a valid amount.
   */
  protected readonly amount = computed(() => roundMoney(Number(this.amountText())));
  protected readonly error = signal<FieldError | undefined>(undefined);
  protected readonly hasLoadFailed = signal(false);
  /** Undefined while loading. Empty while the shop has its wallet switched off. */
  protected readonly modes = computed(() => {
    // Both signals are read before any early return, so the computed value depends on both from
    // its first run.
    const [isActive, gateways] = [this.isActive(), this.gateways()];
    if (isActive === undefined || !gateways) return undefined;
    // Four of the five modes share the razorpay entry. With only that gateway on offer, everything
    // but Paytm remains; with the wallet inactive, the list is empty.
    return topUpModes.filter(({ mode }) => isActive && gateways[mode === 'paytm' ? mode : 'razorpay']);
  });

  private readonly bus = activePageBus('user-wallet-page');
  private readonly dialogs = inject(Dialogs);
  private readonly errors = inject(ErrorLog);
  private readonly labels = inject(LabelService);
  private readonly modals = inject(ModalPages);
  private readonly paymentOptions = inject(PaymentOptions);
  private readonly store = inject(LocalStore);
  private readonly topUp = inject(WalletTopUp);
  private readonly gateways = signal<OfferedPayments['gateways'] | undefined>(undefined);
  private readonly isActive = serverValue<boolean>();
  /**
   * Stays empty until the first entry has read the store. Messages about a user with another id
   * are ignored.
   */
  private uid = '';
  /**
   * Infinity lets every sum pass until the settings arrive. They set this limit before the active
   * flag, so new settings never show modes with the old limit.
   */
  private maxUserWalletAmnt = Infinity;
  private isPaying = false;

  async ionViewWillEnter(): Promise<void> {
    // Subscriptions come before the await and the load, so that the answers to the questions asked
    // in load find their handlers.
    const { bus } = this;
    bus.on('wallet:publishUserWalletDetails', user => this.setUser(user));
    bus.on('wallet:publishWalletSettings', settings => {
      this.maxUserWalletAmnt = settings.maxUserWalletAmnt;
      this.isActive.set(settings.active);
    });
    // Must be finished before load, which sends the uid along, and before the user arrives, whose
    // id is compared with it.
    this.uid = (await this.store.get('uid')) ?? '';
    this.load();
  }

  ionViewWillLeave(): void {
    // Ends the feed of wallet details while the page is out of sight. The next entry asks for it
    // again through load.
    this.bus.publish('wallet:removeUserWalletDetailsSubs');
  }

  /**
   * Also serves as the retry after a failure, so it has to be repeatable without subscribing
   * again.
   */
  protected load(): void {
    this.bus.publish('wallet:getUserWalletDetails', this.uid);
    this.bus.publish('wallet:getWalletSettings');
    void this.loadGateways();
  }

  protected setAmount(value: string | number): void {
    // The input may deliver a number, but the signal holds text, so that an empty field stays
    // distinct from a typed 0.
    this.amountText.set(String(value));
    this.error.set(undefined);
  }

  protected viewTransactions(balance: number, cashbackBalance: number): void {
    void this.modals.open('wallet-transactions-modal', {
      componentProps: { uid: this.uid, balance, cashbackBalance },
    });
  }

  protected async onClickPaymentMode(mode: TopUpMode, balance: number): Promise<void> {
    // Ignores further taps until the running payment has ended, since each request could charge
    // the user again.
    if (this.isPaying) return;
    const amount = this.amount();
    const message = this.validateAmount(amount, balance);
    // Returns before the flag is set, so a rejected amount does not block the next attempt.
    if (message) return this.error.set({ field: 'amount', message });
    this.isPaying = true;
    const keyId = this.gateways()?.razorpay?.id ?? '';
    // Succeeded tells whether the request was carried out, and isPaid whether money was added. A
    // request can succeed without a payment, in which case no failure dialog is shown.
    const { succeeded, result: isPaid } =
      mode === 'paytm'
        ? await this.bus.request('wallet:addMoneyWithPaytm', this.uid, amount, balance)
        : await this.bus.request('wallet:addMoneyWithRazorPay', this.uid, amount, keyId, mode, balance);
    this.isPaying = false;
    // The amount stays after a failed payment, so that trying again takes one tap.
    if (isPaid) return this.setAmount('');
    // The shop may have switched its wallet off meanwhile.
    this.bus.publish('wallet:getWalletSettings');
    // Without a connection, the code of the checkout cannot be loaded.
    if (!succeeded) await this.dialogs.presentFailure();
  }

  private async loadGateways(): Promise<void> {
    this.hasLoadFailed.set(false);
    // The guard takes care of an error and leaves gateways undefined, so the code below runs in
    // either case.
    const gateways = await this.errors.guard('user-wallet-page:loadGateways', () =>
      this.paymentOptions.loadGateways(),
    );
    // After a failure this also withdraws gateways loaded earlier, which returns the modes to
    // undefined, and the flag tells that state apart from loading.
    this.gateways.set(gateways);
    this.hasLoadFailed.set(!gateways);
  }

  private validateAmount(amount: number, balance: number): string | undefined {
    // Written as a negation so that NaN, for which every comparison is false, is rejected along
    // with zero and negative amounts.
    if (!(amount > 0)) return this.labels.labels.USER_WALLET.enter_valid_amount;
    const limit = this.maxUserWalletAmnt;
    // The limit applies to the balance after the top-up, without the cashback. With 9900 in the
    // wallet and a limit of 10,000, adding 100 passes and 100.5 does not. Rounding the sum keeps
    // floating-point residue from pushing it over.
    return roundMoney(amount + balance) > limit ? this.topUp.limitMessage(limit) : undefined;
  }

  private setUser(user: WithId<User> | undefined): void {
    // A late message about a previously signed-in user must not show their balances. An undefined
    // user passes and is shown with zeros, which also ends the loading state.
    if (user && user.id !== this.uid) return;
    this.wallet.set({ balance: user?.wallet?.balance ?? 0, cashback: user?.wallet?.cashback ?? 0 });
  }
}
