import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { OrderStatus } from '#domain/order/order';
import { StatusChipComponent, type Tone } from '../../ui/status-chip/status-chip.component.ts';

const words: Record<OrderStatus, { label: string; tone: Tone }> = {
  Pending: { label: 'SHARED.pending', tone: 'warn' },
  Rejected: { label: 'SHARED.rejected', tone: 'bad' },
  Confirmed: { label: 'SHARED.confirmed', tone: 'good' },
  Cancelled: { label: 'SHARED.cancelled', tone: 'bad' },
  Dispatched: { label: 'SHARED.dispatched', tone: 'info' },
  Delivered: { label: 'SHARED.delivered', tone: 'good' },
  Returned: { label: 'SHARED.returned', tone: 'good' },
};

/** How far an order is. */
@Component({
  selector: 'app-order-status',
  imports: [StatusChipComponent, TranslatePipe],
  template: `
    @if (shown(); as shown) {
      <app-status-chip [tone]="shown.tone">{{ shown.label | translate }}</app-status-chip>
    }
  `,
})
export class OrderStatusComponent {
  readonly status = input.required<OrderStatus>();
  /** Nothing for a status that only a newer app knows. */
  protected readonly shown = computed(() => words[this.status()] as (typeof words)[OrderStatus] | undefined);
}
