import { Component, computed, input } from '@angular/core';
import { needsDeliveryTime } from '#domain/delivery/delivery-methods';
import { formatAddress, isStorePickup } from '#domain/order/destination';
import type { Order } from '#domain/order/order';
import { findBrokenPromise, hasPromise } from '#domain/order/order-obstacles';
import { isOpenOrder } from '#domain/order/order-status';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { followShop } from '#app/services/order/follow-shop';
import { PhoneVerificationComponent } from '../../ui/phone-verification/phone-verification.component.ts';
import { ShopDatePipe } from '../../ui/pipes/shop-date.pipe.ts';
import { DeliveryPromiseComponent } from '../delivery-promise/delivery-promise.component.ts';
import type { OrderAudience } from '../order-audience.ts';
import { timeLabels } from '../order-obstacles/time-labels.ts';
import { OrderSectionComponent } from '../order-section/order-section.component.ts';

/** Where and when an order is delivered, or where it is picked up. Projected content goes below the delivery address. */
@Component({
  selector: 'app-order-address',
  imports: [
    DeliveryPromiseComponent,
    OrderSectionComponent,
    PhoneVerificationComponent,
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
  protected readonly hasSchedule = computed(() => hasPromise(this.order()));
  /** Why the order no longer arrives as promised. */
  protected readonly brokenPromise = computed(() => {
    const reason = findBrokenPromise(this.order(), this.shop.nowFor(this.order()));
    return reason && timeLabels[reason];
  });
  /** Once the order is closed, only what the customer chose says something. */
  protected readonly showsSchedule = computed(() => {
    const { deliveryOption, scheduledDate, products } = this.order();
    if (this.isStorePickup() || !needsDeliveryTime(products)) return false;
    if (!this.hasSchedule()) return this.audience() === 'staff';
    return !!(deliveryOption || scheduledDate) || isOpenOrder(this.order());
  });

  private readonly shop = followShop();
}
