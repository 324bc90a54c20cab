import { Component, input } from '@angular/core';
import type { Order } from '#domain/order/order';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import type { OrderAudience } from '../order-audience.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/** Why an order was cancelled, if a reason was given. Staff also see who cancelled it. */
@Component({
  selector: 'app-order-cancellation',
  imports: [OrderSectionComponent, TranslatePipe],
  template: `
    @let data = order().cancelData;
    @if (data && data.reason) {
      <app-order-section [heading]="'ORDER_DETAILS.cancelled_reason' | translate">
        @if (audience() === 'staff') {
          <p>
            <b>{{ 'ORDER_DETAILS.cancelled_by' | translate }}:</b>
            &ngsp;
            <bdi>{{ data.by }}</bdi>
          </p>
          <p>
            <b>{{ 'ORDER_DETAILS.reason' | translate }}:</b>
            &ngsp;
            <bdi>{{ data.reason }}</bdi>
          </p>
        } @else {
          <p>
            <bdi>{{ data.reason }}</bdi>
          </p>
        }
      </app-order-section>
    }
  `,
  styleUrl: '../order-card.css',
})
export class OrderCancellationComponent {
  readonly order = input.required<Pick<Order, 'cancelData'>>();
  readonly audience = input<OrderAudience>('customer');
}
