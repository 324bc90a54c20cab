import { Component, input } from '@angular/core';
import type { Order } from '#domain/order/order';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ThumbnailsComponent } from '../../ui/images/thumbnails.component.ts';
import { LocalDatePipe } from '../../ui/pipes/local-date.pipe.ts';
import { StarRatingComponent } from '../../ui/rating/star-rating.component.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/** The customer's review of an order. Projected content is shown while there is none. */
@Component({
  selector: 'app-order-review',
  imports: [LocalDatePipe, OrderSectionComponent, StarRatingComponent, ThumbnailsComponent, TranslatePipe],
  template: `
    @let heading = 'USER_ORDER_DETAILS.review_order' | translate;
    <app-order-section [heading]="heading">
      @if (order().rating; as rating) {
        <app-star-rating readonly [rating]="rating.rating" [attr.aria-label]="heading" />
        @if (rating.review) {
          <p dir="auto">{{ rating.review }}</p>
        }
        @if (rating.photos?.length) {
          <app-thumbnails [images]="rating.photos ?? []" />
        }
        <p class="muted">
          {{ 'PRODUCT_DETAILS.rated_on' | translate: { date: (rating.createdAt | localDate) } }}
        </p>
      } @else {
        <ng-content />
      }
    </app-order-section>
  `,
  styleUrl: '../order-card.css',
})
export class OrderReviewComponent {
  readonly order = input.required<Pick<Order, 'rating'>>();
}
