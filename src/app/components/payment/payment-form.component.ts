import { Component, computed, inject, output } from '@angular/core';
import { gatewayFacts } from '#domain/payment/gateways';
import { amountDue, paidOnline, totalBeforeSurcharge, totalDue } from '#domain/payment/payment-terms';
import { debitedShares, noShares, releasesLockedShares } from '#domain/payment/wallet-shares';
import { roundMoney } from '#domain/pricing/round-money';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonIcon, IonItem, IonLabel } from '#app/platform/ionic';
import { IonCard, IonCardContent, IonCheckbox, IonSegment, IonSegmentButton } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import type { OrderToPay } from '#app/services/order/order-payment.topics';
import { PriceDetailsComponent } from '../order/price-details/price-details.component.ts';
import { LoadingStateComponent } from '../ui/loading-state/loading-state.component.ts';
import type { PaymentModeRow } from './payment-modes.ts';
import { PaymentState } from './payment.state.ts';

/** The content of both payment pages: price details, wallet, full or partial payment, and the payment modes. */
@Component({
  selector: 'app-payment-form',
  imports: [
    CurrencyPipe,
    IonCard,
    IonCardContent,
    IonCheckbox,
    IonIcon,
    IonItem,
    IonLabel,
    IonSegment,
    IonSegmentButton,
    LoadingStateComponent,
    PriceDetailsComponent,
    TranslatePipe,
  ],
  templateUrl: './payment-form.component.html',
  styleUrl: './payment-form.component.css',
})
export class PaymentFormComponent {
  readonly modePicked = output<PaymentModeRow>();

  protected readonly state = inject(PaymentState);

  /** Undefined if the wallet is empty. Existing money can be spent even while the shop has its wallet switched off. */
  protected readonly wallet = computed(() => {
    const [order, settings] = [this.state.order(), this.state.offered()?.wallet];
    if (!order || !settings) return undefined;
    const { balance = 0, cashback = 0 } = this.state.balances() ?? {};
    const [debited, shares, usable] = [debitedShares(order), this.state.shares(), this.state.usableShares()];
    const isEmpty = balance + cashback <= 0;
    if (isEmpty && debited.walletAmount + debited.cashbackAmount === 0) return undefined;
    const { minOrderAmnt } = settings;
    return {
      balanceLeft: roundMoney(balance + debited.walletAmount - shares.walletAmount),
      cashbackLeft: roundMoney(cashback + debited.cashbackAmount - shares.cashbackAmount),
      hasCashback: cashback + debited.cashbackAmount > 0,
      used: shares.walletAmount + shares.cashbackAmount,
      isUsable: usable.walletAmount + usable.cashbackAmount > 0,
      isLocked: releasesLockedShares(order, noShares),
      missedMinimum: totalBeforeSurcharge(order) < minOrderAmnt ? minOrderAmnt : 0,
    };
  });

  protected readonly hasMembership = computed(() =>
    this.state.order()?.products.some(({ orderType }) => orderType === 'membership'),
  );
  protected readonly paidOnline = paidOnline;
  protected readonly totalDue = totalDue;
  protected readonly onlinePercent = computed(() => 100 - (this.state.offered()?.info.codPercentage ?? 100));

  protected dueOnDelivery(order: OrderToPay): number {
    return roundMoney(totalDue(order, order) - amountDue(order, order));
  }

  /** Names the gateway where the title does not, which also tells the two card rows apart. */
  protected provider({ mode }: PaymentModeRow): string {
    return mode === 'razorpay' || mode === 'stripe' ? gatewayFacts[mode].title : '';
  }
}
