import { Component, computed, input } from '@angular/core';
import { droppedCharges, unavailableLinePrice } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import { orderBalance } from '#domain/order/order-balance';
import { isOpenOrder } from '#domain/order/order-status';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { OrderLineComponent } from '../order-line/order-line.component.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/** The items that the shop cannot supply, with their price. Shows nothing if there are none. */
@Component({
  selector: 'app-unavailable-items',
  imports: [CurrencyPipe, IonIcon, OrderLineComponent, OrderSectionComponent, TranslatePipe],
  template: `
    @if (rows().length) {
      <app-order-section [heading]="'SHARED.unavailable_products' | translate">
        @for (row of rows(); track $index) {
          <app-order-line [line]="row.line" [quantity]="row.count" [price]="row.price" />
        }
        @if (charges(); as amount) {
          <p class="split">
            {{ 'ORDER_SUMMARY.charges' | translate }}
            <span class="amount">{{ amount | currency }}</span>
          </p>
        }
        <p class="split">
          {{ 'ORDER_DETAILS.total_amount' | translate }}
          <b class="amount">{{ order().unavailablePrice ?? 0 | currency }}</b>
        </p>
        @if (isRefundDue()) {
          <p class="with-icon good">
            <ion-icon name="information-circle-outline" aria-hidden="true" />
            {{ 'ORDER_DETAILS.refund_to_wallet_msg' | translate }}
          </p>
        } @else if (order().ledger?.refunded?.onDelivery; as refund) {
          <p class="split good">
            {{ 'ORDER_DETAILS.refund_to_wallet' | translate }}
            <b class="amount">{{ refund | currency }}</b>
          </p>
        }
      </app-order-section>
    }
  `,
  styleUrl: '../order-card.css',
})
export class UnavailableItemsComponent {
  readonly order = input.required<Order>();

  protected readonly rows = computed(() => {
    const { products, unavailable = {} } = this.order();
    return products.flatMap((line, index) => {
      const count = unavailable[index] ?? 0;
      return count ? [{ line, count, price: unavailableLinePrice(line, count) }] : [];
    });
  });

  protected readonly charges = computed(() => droppedCharges(this.order()));

  protected readonly isRefundDue = computed(() => {
    const order = this.order();
    const { balance, cashback } = orderBalance(order).refund;
    return isOpenOrder(order) && balance + cashback > 0;
  });
}
