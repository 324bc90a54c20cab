import { Component, computed, input } from '@angular/core';
import type { OrderStatus } from '#domain/order/order';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { StatusChipComponent, type Tone } from '../../ui/status-chip/status-chip.component.ts';

const STATUS_CHIPS: Record<OrderStatus, { label: LabelKey; tone: Tone }> = {
  Pending: { label: 'SHARED.pending', tone: 'warn' },
  Rejected: { label: 'SHARED.rejected', tone: 'bad' },
  Confirmed: { label: 'SHARED.confirmed', tone: 'good' },
  Cancelled: { label: 'SHARED.cancelled', tone: 'bad' },
  Dispatched: { label: 'SHARED.dispatched', tone: 'info' },
  Delivered: { label: 'SHARED.delivered', tone: 'good' },
  Returned: { label: 'SHARED.returned', tone: 'good' },
};

/** An order's status as a colored chip. */
@Component({
  selector: 'app-order-status',
  imports: [StatusChipComponent, TranslatePipe],
  template: `
    @if (chip(); as chip) {
      <app-status-chip [tone]="chip.tone">{{ chip.label | translate }}</app-status-chip>
    }
  `,
})
export class OrderStatusComponent {
  readonly status = input.required<OrderStatus>();
  /** Undefined for a status that was added in a newer app version. */
  protected readonly chip = computed(
    () => STATUS_CHIPS[this.status()] as (typeof STATUS_CHIPS)[OrderStatus] | undefined,
  );
}
