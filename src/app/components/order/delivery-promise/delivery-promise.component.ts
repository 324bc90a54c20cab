import { Component, computed, inject, input } from '@angular/core';
import { isStorePickup } from '#domain/order/destination';
import type { DeliveryPromise, Order } from '#domain/order/order';
import { hasPromise } from '#domain/order/order-obstacles';
import { parseLongDate } from '#domain/time/shop-day';
import { ConfigService } from '#app/platform/config/config.service';
import { IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { DayTimePipe } from '../../ui/pipes/day-time.pipe.ts';
import { InstantTimePipe } from '../../ui/pipes/instant-time.pipe.ts';
import { ShopDatePipe } from '../../ui/pipes/shop-date.pipe.ts';

/**
 * When an order has to reach its customer, or that they collect it, the delivery option that they have paid for, and when its
 * subscriptions begin.
 */
@Component({
  selector: 'app-delivery-promise',
  imports: [DayTimePipe, InstantTimePipe, IonIcon, ShopDatePipe, TranslatePipe],
  template: `
    @let agreed = order();
    @if (isStorePickup(agreed)) {
      <p>
        <ion-icon name="storefront-outline" aria-hidden="true" />
        {{ 'ORDER_SUMMARY.store_pickup' | translate }}
      </p>
    } @else if (hasPromise(agreed)) {
      <p>
        <ion-icon name="time-outline" aria-hidden="true" />
        @if (agreed.deliveryOption; as option) {
          <bdi>{{ option }}</bdi>
        }
        @if (agreed.scheduledDate; as day) {
          <span>{{ day | shopDate: 'EEE, d MMM' }}</span>
          @if (agreed.scheduledTime; as slot) {
            <span class="time-range">{{ slot.start | dayTime }} - {{ slot.end | dayTime }}</span>
          }
        } @else if (agreed.instantDelivery?.selected) {
          <span>
            {{ 'ORDER_DETAILS.within' | translate: { time: agreed.instantDelivery.time | instantTime } }}
          </span>
        } @else if (expectedOn(); as day) {
          <span>{{ 'ORDER_DETAILS.expected_on' | translate: { date: day | shopDate: 'EEE, d MMM' } }}</span>
        }
      </p>
    }
    @if (agreed.firstDeliveryOn; as day) {
      <p>
        <ion-icon name="repeat" aria-hidden="true" />
        {{ 'SHARED.first_delivery' | translate: { date: day | shopDate: 'EEE, d MMM' } }}
      </p>
    }
  `,
  styles: `
    p {
      position: relative;
      display: flex;
      flex-wrap: wrap;
      gap: 2px var(--space-s);
      margin: 0;
      padding-inline-start: calc(1em + var(--space-s));
      font-size: var(--text-s);
      font-weight: 600;
    }
    /* In the flow, it would be alone on its line before a long name. */
    ion-icon {
      position: absolute;
      inset-block-start: 0.2em;
      inset-inline-start: 0;
    }
  `,
})
export class DeliveryPromiseComponent {
  readonly order = input.required<
    DeliveryPromise & Pick<Order, 'createdAt' | 'deliveryOption' | 'firstDeliveryOn' | 'storePickupObj'>
  >();

  protected readonly isStorePickup = isStorePickup;
  protected readonly hasPromise = hasPromise;
  private readonly timeZone = inject(ConfigService).environment.timeZone;
  /** The estimated day, which the order stores as an English text. */
  protected readonly expectedOn = computed(() => {
    const { estimatedDeliveryTime: text, createdAt } = this.order();
    return text ? parseLongDate(text, createdAt, this.timeZone) : undefined;
  });
}
