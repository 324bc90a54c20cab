import { Component, inject, signal } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import { activePageBus } from '#app/bus/screen-bus';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { LoadMoreComponent, type ListEnd } from '#app/components/ui/load-more/load-more.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { OrderCardComponent } from '#app/components/order/order-card/order-card.component';
import { IonContent, IonSkeletonText, NavController } from '#app/platform/ionic';
import { IonCard } from '#app/platform/ionic-lazy';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';

/** Lists the customer's orders, newest first. */
@Component({
  selector: 'app-user-order-history',
  imports: [
    EmptyStateComponent,
    IonCard,
    IonContent,
    IonSkeletonText,
    LoadMoreComponent,
    OrderCardComponent,
    PageHeaderComponent,
    TranslatePipe,
    LoadingStateComponent,
  ],
  template: `
    <app-page-header menuBtn [headerTxt]="'USER_ORDER_HISTORY.header_text' | translate" />
    <ion-content class="ion-padding">
      @if (orders(); as orders) {
        @for (order of orders; track order.id) {
          <app-order-card
            [order]="order"
            (viewed)="onClickViewDetails(order)"
            (tracked)="onClickTrackOrder(order)"
          />
        } @empty {
          <app-empty-state
            leadsToShop
            icon="cube-outline"
            [title]="'USER_ORDER_HISTORY.no_orders' | translate"
          />
        }
        @if (orders.length) {
          <app-load-more [rows]="orders" [end]="end()" (loadMore)="loadMoreOrders()" />
        }
      } @else {
        <app-loading-state for="user:getAllOrdersOfUser" (retry)="loadOrders()">
          @for (card of [1, 2, 3]; track card) {
            <ion-card aria-hidden="true">
              <ion-skeleton-text animated />
              <ion-skeleton-text animated />
            </ion-card>
          }
        </app-loading-state>
      }
    </ion-content>
  `,
  styles: `
    ion-card {
      margin: 0 0 var(--space-m);
      padding: var(--page-margin);
    }
    ion-skeleton-text {
      inline-size: 45%;
      block-size: 20px;
    }
    ion-skeleton-text:last-child {
      inline-size: 100%;
      block-size: 72px;
      margin-block-start: var(--space-l);
    }
  `,
})
export default class UserOrderHistoryPage {
  /** Undefined until the first response. */
  protected readonly orders = signal<readonly WithId<Order>[] | undefined>(undefined);
  protected readonly end = signal<ListEnd>('more');
  private readonly bus = activePageBus('user-order-history-page');
  private readonly navigation = inject(NavController);

  ionViewWillEnter(): void {
    this.bus.on('user:publishAllOrdersOfUser', orders => this.orders.set(orders));
    this.bus.on('user:noOrderHistoryOfUser', () => this.orders.set([]));
    this.bus.on('user:noMoreOrdersOfUser', () => this.end.set('nothing'));
    this.bus.onFailure('user:loadMoreOrdersOfUser', () => this.end.set('failure'));
    this.loadOrders();
  }

  ionViewWillLeave(): void {
    this.bus.publish('user:removeOrdersOfUserSubs');
  }

  protected loadOrders(): void {
    this.end.set('more');
    this.bus.publish('user:getAllOrdersOfUser');
  }

  protected loadMoreOrders(): void {
    this.end.set('more');
    this.bus.publish('user:loadMoreOrdersOfUser');
  }

  protected onClickViewDetails({ orderId }: Order): void {
    void this.navigation.navigateForward('user-order-details', { state: { orderId } });
  }

  protected onClickTrackOrder({ orderId, deliveryAgentId, deliveryLatLng }: Order): void {
    void this.navigation.navigateForward('location-map', {
      state: { orderId, agentId: deliveryAgentId, routeFromUserSide: true, deliveryLatLng },
    });
  }
}
