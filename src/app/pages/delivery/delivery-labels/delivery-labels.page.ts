import { Component, inject, resource, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ADMIN_KIT } from '#app/components/admin/index';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { DeliveryOrderComponent } from '../delivery-order/delivery-order.component.ts';

/** The orders that carry one of the shop's custom labels, whichever agent they are assigned to. */
@Component({
  selector: 'app-delivery-labels',
  imports: [ADMIN_KIT, DeliveryOrderComponent, EmptyStateComponent, TranslatePipe],
  template: `
    <app-admin-page modal heading="DELIVERY_LABELS.header_text">
      @if (!labels.hasValue()) {
        <app-loading-state (retry)="labels.reload()" />
      } @else if (labels.value().length) {
        <app-select-field
          label="DELIVERY_LABELS.labels"
          [required]="true"
          [options]="labels.value()"
          [(value)]="selectedLabel"
        />
        @if (!selectedLabel()) {
          <app-empty-state icon="pricetag-outline" [title]="'DELIVERY_LABELS.select_label' | translate" />
        } @else if (!orders.hasValue()) {
          <app-loading-state (retry)="orders.reload()" />
        } @else {
          @for (order of orders.value(); track order.id) {
            <app-delivery-order [order]="order" />
          } @empty {
            <app-empty-state
              icon="cube-outline"
              [title]="'DELIVERY_LABELS.no_order_with_label' | translate: { label: selectedLabel() }"
            />
          }
        }
      } @else {
        <app-empty-state icon="pricetag-outline" [title]="'DELIVERY_LABELS.no_labels' | translate" />
      }
    </app-admin-page>
  `,
  styles: `
    app-select-field {
      display: block;
      margin-block-end: var(--space-l);
    }
  `,
})
export default class DeliveryLabelsPage {
  private readonly delivery = inject(DeliveryService);

  protected readonly labels = resource({
    loader: async () =>
      (await this.delivery.getOrderCustomLabels()).map(label => ({ id: label, name: label })),
  });
  protected readonly selectedLabel = signal('');
  protected readonly orders = resource({
    params: () => this.selectedLabel() || undefined,
    loader: ({ params: label }) => this.delivery.getOrdersByLabel(label),
  });
}
