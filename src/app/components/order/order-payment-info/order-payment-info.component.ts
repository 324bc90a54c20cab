import { CurrencyPipe, TitleCasePipe } from '@angular/common';
import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Order } from '#domain/order/order';
import { cashDue, partialAmountPaid } from '#domain/order/order-balance';
import { isPayable } from '#domain/payment/is-payable';
import { awaitsPurchaseCash } from '#domain/subscription/prepaid-delivery';
import { IonIcon } from '#app/platform/ionic';
import { ThumbnailsComponent } from '../../ui/images/thumbnails.component.ts';
import type { OrderAudience } from '../order-audience.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/** How an order was paid, or the cash that is due. Shows nothing if neither applies. Projected content goes last. */
@Component({
  selector: 'app-order-payment-info',
  imports: [CurrencyPipe, IonIcon, OrderSectionComponent, ThumbnailsComponent, TitleCasePipe, TranslatePipe],
  templateUrl: './order-payment-info.component.html',
  styleUrl: '../order-card.css',
})
export class OrderPaymentInfoComponent {
  readonly order = input.required<Order>();
  readonly audience = input<OrderAudience>('customer');

  protected readonly isPaid = computed(
    () => this.order().payment.completed && !awaitsPurchaseCash(this.order()),
  );
  protected readonly isCashDue = computed(
    () => this.order().payment.mode === 'cash' && isPayable(this.order()),
  );
  protected readonly cashDue = computed(() => cashDue(this.order()));
  protected readonly partialAmount = computed(() => partialAmountPaid(this.order()));
}
