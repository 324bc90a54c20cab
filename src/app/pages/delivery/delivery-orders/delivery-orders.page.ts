import { Component, computed, inject, signal } from '@angular/core';
import { awaitsStart, hasActiveAgent, isDeliveryInProgress } from '#domain/delivery/delivery-status';
import type { Order } from '#domain/order/order';
import { isOpenOrder } from '#domain/order/order-status';
import { ADMIN_KIT, ResourceList } from '#app/components/admin/index';
import { ProductsToDeliverComponent } from '#app/components/order/products-to-deliver/products-to-deliver.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadMoreComponent } from '#app/components/ui/load-more/load-more.component';
import { IonButton, IonIcon } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { ModalPages } from '#app/platform/navigation/modal-pages';
import { ActionSheets } from '#app/services/dialogs/action-sheets';
import { DeliveryActions } from '../delivery-actions.ts';
import { DeliveryOrderComponent } from '../delivery-order/delivery-order.component.ts';

/** The agent's open and closed orders, and the products to take along. */
@Component({
  selector: 'app-delivery-orders',
  imports: [
    ADMIN_KIT,
    DeliveryOrderComponent,
    EmptyStateComponent,
    IonButton,
    IonIcon,
    LoadMoreComponent,
    ProductsToDeliverComponent,
    TranslatePipe,
  ],
  host: { class: 'wide-page' },
  template: `
    <app-admin-page menu heading="DELIVERY_ORDERS.header_text" [(tab)]="tab">
      <ion-button header [attr.aria-label]="'ADMIN_CHAT.options' | translate" (click)="openActionSheet()">
        <ion-icon slot="icon-only" name="options-outline" aria-hidden="true" />
      </ion-button>
      @for (view of orderTabs; track view.label) {
        <app-tab [label]="view.label">
          @if (tab() === $index && list.all(); as all) {
            <div class="order-cards">
              @for (order of view.orders(); track order.id) {
                <app-delivery-order [order]="order" />
              }
            </div>
            @if (!view.orders().length) {
              <app-empty-state
                icon="cube-outline"
                [title]="(all.length ? view.emptyText : 'DELIVERY_ORDERS.no_orders') | translate"
              />
            } @else if (view.isPaged) {
              <app-load-more [rows]="all" [end]="list.end()" (loadMore)="list.loadMore()" />
            }
          }
        </app-tab>
      }
      <app-tab label="DELIVERY_ORDERS.products">
        @if (list.all()) {
          <app-products-to-deliver
            labelSection="DELIVERY_ORDERS"
            [orders]="ordersToPack()"
            (orderSelected)="actions.viewOrder($event)"
          />
        }
      </app-tab>
      @if (!list.all()) {
        <app-loading-state [for]="list.topic" (retry)="list.load()" />
      }
    </app-admin-page>
  `,
})
export default class DeliveryOrdersPage {
  private readonly actionSheets = inject(ActionSheets);
  private readonly modalPages = inject(ModalPages);
  private readonly labels = inject(LabelService);

  protected readonly actions = inject(DeliveryActions);
  protected readonly tab = signal(0);
  protected readonly list = new ResourceList({
    request: ['delivery:getAllOrdersOfDeliveryAgent'],
    rows: 'delivery:publishAllOrdersOfDeliveryAgent',
    empty: 'delivery:noOrdersOfDeliveryAgent',
    stop: ['delivery:removeOrdersOfDeliveryAgentSubs'],
    paging: {
      request: ['delivery:loadMoreOrdersOfDeliveryAgent'],
      end: 'delivery:noMoreOrdersOfDeliveryAgent',
    },
  });

  protected readonly orderTabs = [
    {
      label: 'DELIVERY_ORDERS.pending',
      emptyText: 'DELIVERY_ORDERS.no_pending_orders',
      isPaged: false,
      orders: this.ordersWhere(order => awaitsStart(order) || isDeliveryInProgress(order)),
    },
    {
      label: 'DELIVERY_ORDERS.delivered',
      emptyText: 'DELIVERY_ORDERS.no_delivery_orders',
      isPaged: true,
      orders: this.ordersWhere(order => !isOpenOrder(order)),
    },
  ] as const;
  protected readonly ordersToPack = this.ordersWhere(hasActiveAgent);

  protected openActionSheet(): void {
    const open = (path: 'delivery-arrange-orders' | 'delivery-labels') => () =>
      void this.modalPages.open(path);
    void this.actionSheets.present({
      htmlAttributes: { 'aria-label': this.labels.get('ADMIN_CHAT.options') },
      buttons: [
        { text: this.labels.get('DELIVERY_LABELS.header_text'), handler: open('delivery-labels') },
        {
          text: this.labels.get('DELIVERY_ARRANGE_ORDERS.header_text'),
          handler: open('delivery-arrange-orders'),
        },
        { text: this.labels.get('SHARED.cancel'), role: 'cancel' },
      ],
    });
  }

  private ordersWhere(predicate: (order: Order) => boolean) {
    return computed(() => this.list.all()?.filter(predicate) ?? []);
  }
}
