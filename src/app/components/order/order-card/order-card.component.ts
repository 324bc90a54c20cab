import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { awaitsCollector, awaitsNewAgent, isDeliveryInProgress } from '#domain/delivery/delivery-status';
import { hasPaymentFailed } from '#domain/order/failed-payment';
import type { Order } from '#domain/order/order';
import { orderBalance, owedByHand } from '#domain/order/order-balance';
import { isOpenOrder } from '#domain/order/order-status';
import { CurrencyPipe } from '#app/components/ui/price/currency.pipe';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { IonCard } from '#app/platform/ionic-lazy';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { LocalDatePipe } from '../../ui/pipes/local-date.pipe.ts';
import { DeliveryPromiseComponent } from '../delivery-promise/delivery-promise.component.ts';
import { OrderObstaclesComponent } from '../order-obstacles/order-obstacles.component.ts';
import { OrderStatusComponent } from '../order-status/order-status.component.ts';
import { ImagePreloaderDirective } from '../../ui/images/image-preloader.directive.ts';
import { StatusChipComponent } from '../../ui/status-chip/status-chip.component.ts';
import type { OrderAudience } from '../order-audience.ts';
import { ConfigService } from '#app/platform/config/config.service';

/** Summary card of an order, represented by its first product. Projected content goes before the buttons. */
@Component({
  selector: 'app-order-card',
  imports: [
    CurrencyPipe,
    DeliveryPromiseComponent,
    ImagePreloaderDirective,
    IonButton,
    IonCard,
    IonIcon,
    LocalDatePipe,
    OrderObstaclesComponent,
    OrderStatusComponent,
    StatusChipComponent,
    TranslatePipe,
  ],
  templateUrl: './order-card.component.html',
  styleUrl: './order-card.component.css',
})
export class OrderCardComponent {
  readonly order = input.required<Order>();
  /** Staff also see the customer and the state of the payment. */
  readonly audience = input<OrderAudience>('customer');
  /** Set this when content with `slot="actions"` replaces the buttons and reports the delivery's progress. */
  readonly customActions = input(false, { transform: booleanAttribute });
  readonly viewed = output();
  readonly tracked = output();

  protected readonly hasPaymentFailed = hasPaymentFailed;
  protected readonly isOpenOrder = isOpenOrder;
  protected readonly orderIdPrefix = inject(ConfigService).environment.orderIdPrefix;
  protected readonly firstProduct = computed(() => this.order().products?.[0]);
  protected readonly imageSrc = computed(
    () => this.firstProduct()?.img?.mob || this.firstProduct()?.img?.url || '',
  );
  protected readonly otherProductCount = computed(() => this.order().products.length - 1);
  protected readonly balance = computed(() => orderBalance(this.order()));
  protected readonly paymentLabel = computed((): LabelKey | undefined => {
    const { due, isPaid } = this.balance();
    const isCash = this.order().payment.mode === 'cash';
    if (due) return isCash ? 'ADMIN_ORDERS.payment_unpaid_cash' : 'ADMIN_ORDERS.payment_unpaid';
    return isPaid ? 'ADMIN_ORDERS.payment_paid' : undefined;
  });
  /** Whether to show what staff still have to do about the order. Agents use the card with their own actions. */
  protected readonly showsMarks = computed(() => this.audience() === 'staff' && !this.customActions());
  protected readonly openDecisions = computed((): readonly LabelKey[] => {
    if (!this.showsMarks()) return [];
    return [
      ...(this.order().claim ? (['ADMIN_ORDERS.check_payment'] as const) : []),
      ...(awaitsNewAgent(this.order()) ? (['ORDER_DETAILS.select_delivery_agent'] as const) : []),
      ...(awaitsCollector(this.order()) ? (['DELIVERY_ORDERS.collect_cash'] as const) : []),
      ...(owedByHand(this.order()) ? (['ORDER_DETAILS.owed_by_store'] as const) : []),
    ];
  });
  protected readonly hasNewMessages = computed(() => {
    const { unreadMessages } = this.order();
    return !this.customActions() && !!unreadMessages?.[this.audience() === 'staff' ? 'admin' : 'user'];
  });
  protected readonly isInTransit = computed(() => isDeliveryInProgress(this.order()));
}
