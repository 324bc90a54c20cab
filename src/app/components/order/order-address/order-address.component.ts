import { Component, computed, inject, input } from '@angular/core';
import { needsDeliveryTime } from '#domain/delivery/delivery-methods';
import { formatAddress, isStorePickup } from '#domain/order/destination';
import type { Order } from '#domain/order/order';
import { findBrokenPromise, hasPromise } from '#domain/order/order-obstacles';
import { isOpenOrder } from '#domain/order/order-status';
import { parseLongDate } from '#domain/time/shop-day';
import { ConfigService } from '#app/platform/config/config.service';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { followShop } from '#app/services/order/follow-shop';
import { DayTimePipe } from '../../ui/pipes/day-time.pipe.ts';
import { PhoneVerificationComponent } from '../../ui/phone-verification/phone-verification.component.ts';
import { InstantTimePipe } from '../../ui/pipes/instant-time.pipe.ts';
import { ShopDatePipe } from '../../ui/pipes/shop-date.pipe.ts';
import type { OrderAudience } from '../order-audience.ts';
import { timeLabels } from '../order-obstacles/time-labels.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/** Where and when an order is delivered, or where it is picked up. Projected content goes below the delivery address. */
@Component({
  selector: 'app-order-address',
  imports: [
    DayTimePipe,
    InstantTimePipe,
    OrderSectionComponent,
    PhoneVerificationComponent,
    RichLabelComponent,
    ShopDatePipe,
    TranslatePipe,
  ],
  templateUrl: './order-address.component.html',
  styleUrl: '../order-card.css',
})
export class OrderAddressComponent {
  readonly order = input.required<Order>();
  readonly audience = input<OrderAudience>('customer');

  protected readonly isStorePickup = computed(() => isStorePickup(this.order()));
  protected readonly addressText = computed(() => formatAddress(this.order().address));
  /** The estimated day, which the order stores as an English text. */
  protected readonly expectedOn = computed(() => {
    const { estimatedDeliveryTime: text, createdAt } = this.order();
    return text ? parseLongDate(text, createdAt, this.config.environment.timeZone) : undefined;
  });
  protected readonly hasSchedule = computed(() => hasPromise(this.order()));
  /** Why the order no longer arrives as promised. */
  protected readonly brokenPromise = computed(() => {
    const reason = findBrokenPromise(this.order(), this.shop.nowFor(this.order()));
    return reason && timeLabels[reason];
  });
  /** Once the order is closed, only the time that the customer chose says something. */
  protected readonly isPromised = computed(() => isOpenOrder(this.order()) && !this.brokenPromise());
  protected readonly showsSchedule = computed(() => {
    const { deliveryOption, scheduledDate, products } = this.order();
    if (!needsDeliveryTime(products)) return false;
    if (!this.hasSchedule()) return this.audience() === 'staff';
    return !!(deliveryOption || scheduledDate) || isOpenOrder(this.order());
  });

  private readonly config = inject(ConfigService);
  private readonly shop = followShop();
}
