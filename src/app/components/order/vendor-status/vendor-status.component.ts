import { Component, computed, input } from '@angular/core';
import type { VendorLineStatus } from '#domain/order/order-line';
import type { LabelKey } from '#app/platform/labels/label-keys';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { StatusChipComponent, type Tone } from '../../ui/status-chip/status-chip.component.ts';

const STATUS_CHIPS: Record<VendorLineStatus, { label: LabelKey; tone: Tone }> = {
  notSet: { label: 'SHARED.pending', tone: 'warn' },
  prepared: { label: 'VENDOR_ORDER_DETAILS.dispatch_btn', tone: 'good' },
  dispatched: { label: 'SHARED.dispatched', tone: 'good' },
  cancelled: { label: 'SHARED.cancelled', tone: 'bad' },
};

/** A vendor's progress on a line, or on their share of an order, as a colored chip. */
@Component({
  selector: 'app-vendor-status',
  imports: [StatusChipComponent, TranslatePipe],
  template: `
    <app-status-chip [tone]="chip().tone">{{ chip().label | translate }}</app-status-chip>
  `,
})
export class VendorStatusComponent {
  readonly status = input.required<VendorLineStatus>();
  protected readonly chip = computed(() => STATUS_CHIPS[this.status()]);
}
