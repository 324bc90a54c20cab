import { computed, DestroyRef, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { canPayCash, canPayInParts } from '#domain/payment/cash-on-delivery';
import { calculateTerms, remainingAmount, type WalletShares } from '#domain/payment/payment-terms';
import { smallestOnlinePayment } from '#domain/payment/smallest-payment';
import { keptShares, maxShares, noShares, offeredShares, type Balances } from '#domain/payment/wallet-shares';
import type { PaymentExtraCharge } from '#domain/settings/payment-settings';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ErrorLog } from '#app/platform/log/error-log';
import { serverValue } from '#app/platform/signals/server-value';
import type { OrderToPay } from '#app/services/order/order-payment.topics';
import type { OrderAwaitingPayment } from '#app/services/order/order.topics';
import { PaymentOptions, type OfferedPayments } from '#app/services/payment/payment-options';
import { listPaymentModes } from './payment-modes.ts';

const isLower = (balances: Balances, { balance = 0, cashback = 0 }: Balances = {}): boolean =>
  (balances.balance ?? 0) < balance || (balances.cashback ?? 0) < cashback;

/** The order on a payment page, the ways to pay it, and the customer's choices. Provided by the page. */
@Injectable()
export class PaymentState {
  /** The order as the page received it. The choices are never written into it. */
  readonly order = signal<(OrderAwaitingPayment & { id?: string }) | undefined>(undefined);
  readonly isCodAvailableForCoupon = signal(true);
  readonly offered = signal<OfferedPayments | undefined>(undefined);
  readonly hasLoadFailed = signal(false);
  /** Without the debit of a submitted payment, because the page still shows what is taken from them. */
  readonly balances = serverValue<Balances>();
  readonly paymentType = signal<'full' | 'partial'>('full');
  /** Starts with what an earlier choice has debited, so that the customer does not pay that part again. */
  readonly shares = signal(noShares);
  /** A payment has been submitted, which itself lowers the balances. */
  isSubmitted = false;
  /** The surcharge of the mode that was picked last. */
  readonly surcharge = linkedSignal<unknown, PaymentExtraCharge | undefined>({
    source: () => [this.order(), this.shares()],
    computation: () => undefined,
  });

  readonly walletUsed = computed(() => this.shares().walletAmount + this.shares().cashbackAmount > 0);
  /** What the balances leave to pay, before any surcharge. */
  readonly remaining = computed(() => {
    const order = this.order();
    return order ? remainingAmount(order, this.shares()) : 0;
  });
  readonly offersPartial = computed(() => {
    const [order, info] = [this.order(), this.offered()?.info];
    if (!order || !info || !canPayInParts(order, info)) return false;
    const { partialPayment } = calculateTerms(order, { ...this.shares(), isPartial: true }, info);
    return partialPayment.online.amount >= smallestOnlinePayment();
  });
  readonly isPartial = computed(() => this.offersPartial() && this.paymentType() === 'partial');
  /** The order with the current choices applied. Undefined until the balances are known, which can pay a part of it. */
  readonly orderToPay = computed(() =>
    this.offered() && this.balances() ? this.withTerms(this.surcharge()) : undefined,
  );
  readonly modes = computed(() => {
    const [order, offered] = [this.order(), this.offered()];
    if (!order || !offered) return [];
    const allowsCash = canPayCash(order, offered.info, this.isCodAvailableForCoupon());
    return listPaymentModes(offered, { allowsCash, isPartial: this.isPartial() });
  });

  private readonly errors = inject(ErrorLog);
  private readonly options = inject(PaymentOptions);
  private latestBalances: Balances | undefined;
  private balanceSubscription: LiveSubscription | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.balanceSubscription?.stop());
  }

  /** Shows this order. The choices are kept if it is the same stored order with the same total. */
  async open(order: OrderAwaitingPayment & { id?: string }): Promise<void> {
    const previous = this.order();
    if (!order.id || order.id !== previous?.id || order.totalAmountToPaid !== previous.totalAmountToPaid) {
      this.shares.set(keptShares(order));
      this.paymentType.set('full');
    }
    this.order.set(order);
    this.isSubmitted = false;
    this.balanceSubscription?.stop();
    this.balanceSubscription = this.options.watchBalances(order.userId, balances =>
      this.updateBalances(balances),
    );
    await this.loadOptions();
  }

  async loadOptions(): Promise<void> {
    this.hasLoadFailed.set(false);
    const offered = await this.errors.guard('payment-state:loadOptions', () => this.options.load());
    this.offered.set(offered);
    this.hasLoadFailed.set(!offered);
  }

  /** Reads the options again, and keeps the known ones if that fails. Returns whether it succeeded. */
  async refreshOptions(): Promise<boolean> {
    const offered = await this.errors.guard('payment-state:refreshOptions', () => this.options.load());
    if (offered) {
      this.offered.set(offered);
      if (this.latestBalances) this.updateBalances(this.latestBalances);
    }
    return !!offered;
  }

  /** What the balances can contribute. */
  usableShares(): WalletShares {
    const [order, offered] = [this.order(), this.offered()];
    return order && offered ? offeredShares(order, this.balances() ?? {}, offered.wallet) : noShares;
  }

  useWallet(isUsed: boolean): void {
    this.shares.set(isUsed ? this.usableShares() : noShares);
  }

  /** Lowers the chosen shares if a balance was spent on another device, or the shop has lowered its limit for cashback. */
  private updateBalances(balances: Balances): void {
    this.latestBalances = balances;
    if (this.isSubmitted && isLower(balances, this.balances())) return;
    this.balances.set(balances);
    const [order, offered] = [this.order(), this.offered()];
    if (!order || !offered || this.isSubmitted) return;
    const { walletAmount, cashbackAmount } = this.shares();
    const max = maxShares(order, balances, offered.wallet);
    if (walletAmount > max.walletAmount || cashbackAmount > max.cashbackAmount)
      this.shares.set(this.usableShares());
  }

  withTerms(surcharge: PaymentExtraCharge | undefined): OrderToPay | undefined {
    const [order, offered] = [this.order(), this.offered()];
    const choices = { ...this.shares(), isPartial: this.isPartial(), surcharge };
    return order && offered && { ...order, ...calculateTerms(order, choices, offered.info) };
  }
}
