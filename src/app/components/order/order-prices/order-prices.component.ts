import { Component, computed, input } from '@angular/core';
import type { Order } from '#domain/order/order';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { orderBalance, paymentSplit } from '#domain/order/order-balance';
import { paidByHand } from '#domain/payment/payment-terms';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';
import { PriceDetailsComponent } from '../price-details/price-details.component.ts';

/** The price card of a placed order: the breakdown of its total, then how the total is paid. */
@Component({
  selector: 'app-order-prices',
  imports: [CurrencyPipe, OrderSectionComponent, PriceDetailsComponent, TranslatePipe],
  template: `
    @let count = order().products.length;
    @let items = (count === 1 ? 'ORDER_SUMMARY.item' : 'ORDER_SUMMARY.items') | translate: { count };
    <app-order-section heading="{{ 'ORDER_DETAILS.price_details' | translate }} ({{ items }})">
      <app-price-details placed [order]="order()" />
      @for (share of shares(); track share.label) {
        <p class="split">
          <span>{{ share.label | translate }}</span>
          <b class="amount">−{{ share.amount | currency }}</b>
        </p>
      }
      @if (overpaid(); as amount) {
        <p class="split">
          <span>{{ 'ORDER_DETAILS.refund_to_wallet' | translate }}</span>
          <b class="amount">+{{ amount | currency }}</b>
        </p>
      }
      @if (shares().length) {
        <p class="split final">
          {{ (isPaid() ? 'ORDER_DETAILS.amount_paid' : 'ORDER_DETAILS.amount_payable') | translate }}
          <b class="amount">{{ finalAmount() | currency }}</b>
        </p>
      }
    </app-order-section>
  `,
  styleUrl: '../order-card.css',
  styles: `
    span {
      color: var(--color-text-secondary);
    }
    .final {
      font-size: var(--text-l);
      font-weight: 700;
    }
    .final b {
      color: var(--brand-strong);
    }
  `,
})
export class OrderPricesComponent {
  readonly order = input.required<Order>();

  private readonly split = computed(() => paymentSplit(this.order()));
  protected readonly isPaid = computed(() => this.order().payment.completed);
  protected readonly finalAmount = computed(() =>
    this.isPaid() ? this.split().rest : orderBalance(this.order()).due,
  );
  protected readonly shares = computed(() => {
    const order = this.order();
    const { wallet, cashback, online, returned } = this.split();
    return (
      [
        { label: 'ORDER_DETAILS.wallet_amount', amount: wallet },
        { label: 'ORDER_DETAILS.cashback_used', amount: cashback },
        { label: 'USER_ORDER_DETAILS.paid_online', amount: online },
        { label: 'ORDER_DETAILS.amount_paid', amount: orderBalance(order).due && paidByHand(order) },
        { label: 'SHARED.returned', amount: returned },
      ] as const
    ).filter(({ amount }) => amount);
  });

  /** Unavailable items can lower the total below what has already been paid. */
  protected readonly overpaid = computed(() => {
    const paid = sum(this.shares().map(({ amount }) => amount));
    return Math.max(0, roundMoney(paid - this.order().totalAmountToPaid));
  });
}
