import { CurrencyPipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Order } from '#domain/order/order';
import { finalAmount, partialAmountPaid } from '#domain/order/order-balance';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';
import { PriceDetailsComponent } from '../price-details/price-details.component.ts';

/** The price card of a placed order: the breakdown of its total, then how the total is paid. */
@Component({
  selector: 'app-order-prices',
  imports: [CurrencyPipe, OrderSectionComponent, PriceDetailsComponent, TranslatePipe],
  template: `
    @let count = order().products.length;
    @let items = (count === 1 ? 'ORDER_SUMMARY.item' : 'ORDER_SUMMARY.items') | translate;
    <app-order-section heading="{{ 'ORDER_DETAILS.price_details' | translate }} ({{ count }} {{ items }})">
      <app-price-details placed [order]="order()" />
      @for (share of shares(); track share.label) {
        <p class="split">
          <span>{{ share.label | translate }}</span>
          <b class="amount">−{{ share.amount | currency }}</b>
        </p>
      }
      @if (shares().length) {
        <p class="split final">
          {{
            (order().payment.completed ? 'ORDER_DETAILS.amount_paid' : 'ORDER_DETAILS.amount_payable')
              | translate
          }}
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

  protected readonly finalAmount = computed(() => finalAmount(this.order()));
  protected readonly shares = computed(() =>
    [
      { label: 'ORDER_DETAILS.wallet_amount', amount: this.order().walletAmount },
      { label: 'ORDER_DETAILS.cashback_used', amount: this.order().cashbackAmount },
      { label: 'USER_ORDER_DETAILS.paid_online', amount: partialAmountPaid(this.order()) },
    ].filter(({ amount }) => amount),
  );
}
