import { Component, inject, resource, signal } from '@angular/core';
import { from } from 'rxjs';
import { ADMIN_KIT } from '#app/components/admin/index';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { GrowingList } from '#app/components/ui/load-more/growing-list';
import { LoadMoreComponent } from '#app/components/ui/load-more/load-more.component';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { DeliveryService } from '#app/services/delivery/delivery.service';
import { DeliveryOrderComponent } from '../delivery-order/delivery-order.component.ts';

/** The orders that carry one of the shop's custom labels, whichever agent they are assigned to. */
@Component({
  selector: 'app-delivery-labels',
  imports: [ADMIN_KIT, DeliveryOrderComponent, EmptyStateComponent, LoadMoreComponent, TranslatePipe],
  template: `
    <app-admin-page modal heading="DELIVERY_LABELS.header_text">
      @if (!labels.hasValue()) {
        <app-loading-state [failed]="labels.status() === 'error'" (retry)="labels.reload()" />
      } @else if (labels.value().length) {
        <app-select-field
          label="DELIVERY_LABELS.labels"
          [required]="true"
          [options]="labels.value()"
          [(value)]="selectedLabel"
        />
        @if (!selectedLabel()) {
          <app-empty-state icon="pricetag-outline" [title]="'DELIVERY_LABELS.select_label' | translate" />
        } @else if (orders.rows(); as rows) {
          @for (order of rows; track order.id) {
            <app-delivery-order [order]="order" />
          } @empty {
            <app-empty-state
              icon="cube-outline"
              [title]="'DELIVERY_LABELS.no_order_with_label' | translate: { label: selectedLabel() }"
            />
          }
          @if (rows.length) {
            <app-load-more [rows]="rows" [end]="orders.end()" (loadMore)="orders.loadMore()" />
          }
        } @else {
          <app-loading-state [failed]="orders.end() === 'failure'" (retry)="orders.reload()" />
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
  protected readonly orders = new GrowingList({
    subject: this.selectedLabel,
    load: (limit, label) => from(this.delivery.getOrdersByLabel(label, limit)),
  });
}
