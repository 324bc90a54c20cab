import { Component, computed, input, output } from '@angular/core';
import { pause } from 'ionicons/icons';
import { imageUrl } from '#domain/product/image';
import { getNextDate, type ProductSubscription } from '#domain/subscription/product-subscription';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ImagePreloaderDirective } from '../ui/images/image-preloader.directive.ts';
import { screenWidth } from '../ui/images/screen-width.ts';
import { DayTimePipe } from '../ui/pipes/day-time.pipe.ts';
import { LocalDatePipe } from '../ui/pipes/local-date.pipe.ts';
import { StatusChipComponent } from '../ui/status-chip/status-chip.component.ts';
import type { SubscriptionLabels } from './subscription-actions.ts';

/** A subscription with its progress, next delivery and actions. Projected content goes below the product's name. */
@Component({
  selector: 'app-subscription-card',
  imports: [
    CurrencyPipe,
    DayTimePipe,
    ImagePreloaderDirective,
    IonButton,
    IonIcon,
    LocalDatePipe,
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
  /** At noon on the device, so that every time zone shows the shop's date. */
  protected readonly nextDate = computed(() => {
    const day = getNextDate(this.subscription());
    return day && new Date(`${day}T12:00`);
  });
}
