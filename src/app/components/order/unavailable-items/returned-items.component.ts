import { Component, computed, input } from '@angular/core';
import type { Order } from '#domain/order/order';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { OrderLineComponent } from '../order-line/order-line.component.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/** The items that have come back, and how much less the order costs because of them. Shows nothing if there are none. */
@Component({
  selector: 'app-returned-items',
  imports: [CurrencyPipe, OrderLineComponent, OrderSectionComponent, TranslatePipe],
  template: `
    @if (lines().length) {
      <app-order-section [heading]="'SHARED.returned' | translate">
        @for (each of lines(); track $index) {
          <!-- Staff decide about the price of all together. -->
          <app-order-line [line]="each.line" [quantity]="each.count" [price]="0" />
        }
        <p class="split">
          {{ 'ORDER_DETAILS.total_amount' | translate }}
          <b class="amount">{{ order().returnedPrice ?? 0 | currency }}</b>
        </p>
      </app-order-section>
    }
  `,
  styleUrl: '../order-card.css',
})
export class ReturnedItemsComponent {
  readonly order = input.required<Order>();

  protected readonly lines = computed(() => {
    const { products, returned = {} } = this.order();
    return products.flatMap((line, index) => (returned[index] ? [{ line, count: returned[index] }] : []));
  });
}
