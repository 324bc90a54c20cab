import { Component, computed, input } from '@angular/core';
import type { Order } from '#domain/order/order';
import type { OrderLine } from '#domain/order/order-line';
import { availableFromVendor, isReportedByVendor } from '#domain/vendor/vendor-order';
import { VendorStatusComponent } from '#app/components/order/vendor-status/vendor-status.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Which vendor supplies an order line, and how far the vendor is. */
@Component({
  selector: 'app-vendor-progress',
  imports: [TranslatePipe, VendorStatusComponent],
  template: `
    @if (line().vendorStatus; as progress) {
      @if (vendorName(); as name) {
        <p class="muted">
          {{ 'ORDER_DETAILS.vendor_name' | translate }}:
          <bdi>{{ name }}</bdi>
        </p>
      }
      @if (isReportedByVendor(line())) {
        <p class="muted">
          {{ 'ORDER_DETAILS.vendor_status' | translate }}:
          <app-vendor-status [status]="progress.status" />
        </p>
      }
      @if (availableFromVendor(line()); as qty) {
        <p class="muted">
          {{ 'ORDER_DETAILS.available_qty' | translate }}:
          {{ 'ORDER_DETAILS.available_qty_txt' | translate: { qty } }}
        </p>
      }
    }
  `,
  styleUrl: '../order-card.css',
})
export class VendorProgressComponent {
  readonly line = input.required<OrderLine>();
  readonly vendors = input<Order['vendors']>();

  protected readonly availableFromVendor = availableFromVendor;
  protected readonly isReportedByVendor = isReportedByVendor;
  protected readonly vendorName = computed(
    () => this.vendors()?.find(({ id }) => id === this.line().vendorStatus?.id)?.vendor?.name,
  );
}
