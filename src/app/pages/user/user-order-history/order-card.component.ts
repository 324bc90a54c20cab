import { CurrencyPipe } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import { IonButton, IonCard, IonIcon } from '@ionic/angular';
import { TranslatePipe } from '@ngx-translate/core';
import type { Order } from '#domain/order/order';
import { LocalDatePipe } from '#app/components/ui/pipes/local-date.pipe';
import { OrderStatusComponent } from '#app/components/order/order-status/order-status.component';
import { ImagePreloaderDirective } from '#app/components/ui/images/image-preloader.directive';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { ConfigService } from '#app/platform/config/config.service';
import { Screens } from '#app/platform/navigation/screens';

/** Summary card of an order, represented by its first product. */
@Component({
  selector: 'app-order-card',
  imports: [
    CurrencyPipe,
    ImagePreloaderDirective,
    IonButton,
    IonCard,
    IonIcon,
    LocalDatePipe,
    OrderStatusComponent,
    StatusChipComponent,
    TranslatePipe,
  ],
  templateUrl: './order-card.component.html',
  styleUrl: './order-card.component.css',
})
export class OrderCardComponent {
  readonly order = input.required<Order>();
  readonly viewed = output();
  readonly tracked = output();

  protected readonly orderIdPrefix = inject(ConfigService).environment.orderIdPrefix;
  protected readonly screens = inject(Screens);
  protected readonly firstProduct = computed(() => this.order().products?.[0]);
  protected readonly imageSrc = computed(
    () => this.firstProduct()?.img?.mob || this.firstProduct()?.img?.url || '',
  );
  protected readonly otherProductCount = computed(() => this.order().products.length - 1);
  protected readonly isInTransit = computed(() => {
    const { deliveryStatus, status } = this.order();
    return deliveryStatus === 'inProgress' && (status === 'Confirmed' || status === 'Dispatched');
  });
}
