import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, Component, contentChild, input, output, TemplateRef } from '@angular/core';
import { isLineUnavailable } from '#domain/order/edit-order';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import type { StoredImage } from '#domain/product/image';
import { isPrepaidDelivery } from '#domain/subscription/prepaid-delivery';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ThumbnailsComponent } from '../../ui/images/thumbnails.component.ts';
import type { OrderAudience } from '../order-audience.ts';
import { OrderLineComponent } from '../order-line/order-line.component.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';
import { OrderStatusComponent } from '../order-status/order-status.component.ts';

/**
 * The products card of an order. Projected content goes below the lines. A page adds its own controls to each line with
 * `<ng-template #lineActions let-line let-index="index">`.
 */
@Component({
  selector: 'app-order-items',
  imports: [
    CurrencyPipe,
    NgTemplateOutlet,
    OrderLineComponent,
    OrderSectionComponent,
    OrderStatusComponent,
    ThumbnailsComponent,
    TranslatePipe,
  ],
  templateUrl: './order-items.component.html',
  styleUrl: '../order-card.css',
})
export class OrderItemsComponent {
  readonly order = input.required<Order>();
  readonly audience = input<OrderAudience>('customer');
  /** Makes each product a button that emits `lineSelected`. */
  readonly selectable = input(false, { transform: booleanAttribute });
  /** Leaves out the lines of which no item can be supplied. */
  readonly omitUnavailable = input(false, { transform: booleanAttribute });
  readonly lineSelected = output<OrderLine>();

  protected readonly isLineUnavailable = isLineUnavailable;
  protected readonly lineActions =
    contentChild<TemplateRef<{ $implicit: OrderLine; index: number }>>('lineActions');

  protected commentImages({ commentImgs = [] }: OrderLine): readonly StoredImage[] {
    return commentImgs;
  }

  /** Staff see no price on a delivery that was paid with its subscription. */
  protected hidesPrice({ totalPieces }: OrderLine): boolean {
    return this.audience() === 'staff' && isPrepaidDelivery(this.order()) && !totalPieces;
  }
}
