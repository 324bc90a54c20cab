import { booleanAttribute, Component, computed, input } from '@angular/core';
import { findAgentTask } from '#domain/delivery/delivery-status';
import type { Order } from '#domain/order/order';
import { isOpenOrder } from '#domain/order/order-status';
import { StatusChipComponent } from '#app/components/ui/status-chip/status-chip.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

const CHIPS = {
  notStarted: {
    tone: 'warn',
    label: 'DELIVERY_ORDER_DETAILS.not_started',
    prefixed: 'DELIVERY_ORDERS.status_not_started',
  },
  inProgress: {
    tone: 'info',
    label: 'DELIVERY_ORDER_DETAILS.delivery_in_progress',
    prefixed: 'DELIVERY_ORDERS.status_delivery_in_progress',
  },
  delivered: {
    tone: 'good',
    label: 'DELIVERY_ORDER_DETAILS.delivered',
    prefixed: 'DELIVERY_ORDERS.status_delivered',
  },
  rejected: undefined,
  cash: {
    tone: 'warn',
    label: 'DELIVERY_ORDERS.collect_cash',
    prefixed: 'DELIVERY_ORDERS.collect_cash',
  },
} as const;

/** How far the delivery of an open order is, or that there is only cash to collect. For a closed order, its own status says it all. */
@Component({
  selector: 'app-delivery-status',
  imports: [StatusChipComponent, TranslatePipe],
  template: `
    @if (chip(); as chip) {
      <app-status-chip [tone]="chip.tone">
        {{ (prefixed() ? chip.prefixed : chip.label) | translate }}
      </app-status-chip>
    }
  `,
})
export class DeliveryStatusComponent {
  readonly order = input.required<Order>();
  /** Starts the text with "Status:". */
  readonly prefixed = input(false, { transform: booleanAttribute });

  protected readonly chip = computed(() => {
    const order = this.order();
    if (!isOpenOrder(order) || !order.deliveryStatus) return undefined;
    return CHIPS[findAgentTask(order) === 'cash' ? 'cash' : order.deliveryStatus];
  });
}
