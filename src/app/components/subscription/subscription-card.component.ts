import { Component, computed, inject, input, output } from '@angular/core';
import { pause } from 'ionicons/icons';
import { isSlotClosed } from '#domain/delivery/delivery-slots';
import { roundMoney } from '#domain/pricing/round-money';
import { imageUrl } from '#domain/product/image';
import type { DeliveryObstacle } from '#domain/subscription/delivery-obstacle';
import { isChargedInAdvance, type ProductSubscription } from '#domain/subscription/product-subscription';
import { getNextDate } from '#domain/subscription/subscription-progress';
import { fromShopTime } from '#domain/time/shop-clock';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, IonIcon } from '#app/platform/ionic';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { RichLabelComponent } from '#app/platform/labels/rich-label.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { followShop } from '#app/services/order/follow-shop';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';
import { screenWidth } from '../ui/images/screen-width.ts';
import { DayTimePipe } from '../ui/pipes/day-time.pipe.ts';
import { LocalDatePipe } from '../ui/pipes/local-date.pipe.ts';
import { StatusChipComponent } from '../ui/status-chip/status-chip.component.ts';
import type { SubscriptionLabels } from './subscription-actions.ts';

/** What to say while it applies. The other reasons read the same afterwards. */
const currentReasons: Partial<Record<DeliveryObstacle, LabelKey>> = {
  shop: 'USER_SUBSCRIPTIONS.waiting_shop',
  product: 'SHARED.vendor_product_inactive',
};

/** At noon on the device, so that every time zone shows the shop's date. */
const toLocalNoon = (day: string) => new Date(`${day}T12:00`);

/**
 * A subscription with its progress, next delivery and actions. Projected content goes below the product's name, or with
 * `slot="postponed"` below the reason why a delivery waits or has moved.
 */
@Component({
  selector: 'app-subscription-card',
  imports: [
    CurrencyPipe,
    DayTimePipe,
    ImagePreloaderDirective,
    IonButton,
    IonIcon,
    LocalDatePipe,
    RichLabelComponent,
    StatusChipComponent,
    TranslatePipe,
  ],
  templateUrl: './subscription-card.component.html',
  styleUrl: './subscription-card.component.css',
})
export class SubscriptionCardComponent {
  readonly subscription = input.required<ProductSubscription>();
  readonly labels = input.required<SubscriptionLabels>();
  readonly toggled = output();
  readonly removed = output();

  protected readonly pauseIcon = pause;
  protected readonly image = computed(() => imageUrl(this.subscription().product.coverPic, screenWidth));
  protected readonly nextDate = computed(() => {
    const day = getNextDate(this.subscription());
    return day && toLocalNoon(day);
  });
  /** Whether staff have closed the time of the next delivery, which will then move to a later day. */
  protected readonly isNextTimeClosed = computed(() => {
    const { active, deliverySlot: { start, end } = {} } = this.subscription();
    const day = getNextDate(this.subscription());
    if (!active || !day) return false;
    const scheduledDate = fromShopTime(day, '12:00', this.timeZone);
    const slot = start && end ? { start, end } : undefined;
    return isSlotClosed(slot, this.shop.nowFor({ scheduledDate }).daySlots);
  });
  /** What has been paid for deliveries that are still to come. */
  protected readonly undelivered = computed(() => {
    const { amountPayable, orderCreated, totalDeliveries, ...subscription } = this.subscription();
    const rest = (amountPayable * (totalDeliveries - orderCreated)) / totalDeliveries;
    return isChargedInAdvance(subscription) ? roundMoney(rest) : 0;
  });
  /** Why the next delivery waits, or why the last planned day had none. */
  protected readonly postponed = computed(() => {
    const { postponed, ordersAt, active } = this.subscription();
    if (!postponed) return undefined;
    const { day, reason } = postponed;
    const isWaiting = active && day === getNextDate(this.subscription());
    // The delivery has come later on the same day, or the subscription was paused while it waited.
    if (!isWaiting && reason !== 'deleted' && ordersAt.includes(day)) return undefined;
    const label =
      (isWaiting && currentReasons[reason]) || (`USER_SUBSCRIPTIONS.postponed_${reason}` as const);
    return { reason, label, isWaiting, date: toLocalNoon(day) };
  });

  private readonly shop = followShop();
  private readonly timeZone = inject(ConfigService).environment.timeZone;
}
