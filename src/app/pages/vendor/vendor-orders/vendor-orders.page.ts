import { afterRenderEffect, Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { isOpenOrder } from '#domain/order/order-status';
import { shareStatus, type VendorOrderView } from '#domain/vendor/vendor-order';
import { OrderCardComponent } from '#app/components/order/order-card/order-card.component';
import { VendorStatusComponent } from '#app/components/order/vendor-status/vendor-status.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadMoreComponent, type ListEnd } from '#app/components/ui/load-more/load-more.component';
import { LoadingStateComponent } from '#app/components/ui/loading-state/loading-state.component';
import { PageHeaderComponent } from '#app/components/ui/page-header/page-header.component';
import { IonButton, IonContent, IonIcon, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { isVendorInactive, VendorOrders } from '#app/services/vendor/vendor-orders';

const ORDERS_PER_PAGE = 5;

/** The orders that hold the vendor's products, newest first. */
@Component({
  selector: 'app-vendor-orders',
  imports: [
    EmptyStateComponent,
    IonButton,
    IonContent,
    IonIcon,
    LoadingStateComponent,
    LoadMoreComponent,
    OrderCardComponent,
    PageHeaderComponent,
    TranslatePipe,
    VendorStatusComponent,
  ],
  host: { class: 'wide-page' },
  template: `
    <app-page-header menuBtn [headerTxt]="'VENDOR_ORDERS.header_text' | translate" />
    <ion-content class="ion-padding">
      @if (orders(); as orders) {
        @if (orders.length || end() !== 'nothing') {
          <ion-button expand="block" color="soft" (click)="checkProductsToDeliver()">
            <ion-icon slot="start" name="basket-outline" aria-hidden="true" />
            <span class="sentence-case">{{ 'VENDOR_ORDERS.check_products_to_deliver' | translate }}</span>
          </ion-button>
          <div class="order-cards">
            @for (order of orders; track order.id) {
              <app-order-card [order]="order" (viewed)="onClickViewDetails(order)">
                @if (isOpenOrder(order)) {
                  <p>
                    {{ 'ORDER_DETAILS.vendor_status' | translate }}
                    <app-vendor-status [status]="shareStatus(order.products)" />
                  </p>
                }
              </app-order-card>
            }
          </div>
          <app-load-more
            [rows]="orders"
            [end]="end()"
            [loadingText]="'VENDOR_ORDERS.load_more_orders' | translate"
            (loadMore)="loadMoreOrders()"
          />
        } @else {
          <app-empty-state icon="cube-outline" [title]="'VENDOR_ORDERS.no_orders' | translate" />
        }
      } @else if (isInactive()) {
        <app-empty-state icon="storefront-outline" [title]="'ADMIN_ORDERS.vendor_inactive' | translate" />
      } @else {
        <app-loading-state [failed]="end() === 'failure'" (retry)="getOrders()" />
      }
    </ion-content>
  `,
  styles: `
    ion-button {
      max-inline-size: 24rem;
      margin: 0 0 var(--space-m);
    }
    p {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      align-items: center;
      gap: 2px var(--space-s);
      margin: 0;
      color: var(--color-text-secondary);
      font-size: var(--text-s);
    }
  `,
})
export default class VendorOrdersPage {
  private readonly content = viewChild.required(IonContent);
  private readonly navigation = inject(NavController);
  private readonly vendorOrders = inject(VendorOrders);
  private query: AbortController | undefined;
  /** Kept between visits, so that the list stays where it was when the vendor returns from an order. */
  private limit = ORDERS_PER_PAGE;

  /** Undefined until the first page has loaded. */
  protected readonly orders = signal<readonly VendorOrderView[] | undefined>(undefined);
  protected readonly end = signal<ListEnd>('more');
  protected readonly isInactive = signal(false);
  protected readonly isOpenOrder = isOpenOrder;
  protected readonly shareStatus = shareStatus;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.query?.abort());
    afterRenderEffect(() => {
      if (this.orders() && this.end() === 'more') void this.fillScreen();
    });
  }

  ionViewWillEnter(): void {
    this.getOrders();
  }

  ionViewWillLeave(): void {
    this.query?.abort();
  }

  protected getOrders(limit = this.limit): void {
    this.query?.abort();
    this.query = new AbortController();
    if (!this.orders()) this.end.set('more');
    void this.vendorOrders.watchOrders(limit, {
      abortSignal: this.query.signal,
      onValue: ({ orders, hasMore }) => {
        this.isInactive.set(false);
        this.limit = limit;
        this.orders.set(orders);
        this.end.set(hasMore ? 'more' : 'nothing');
      },
      onError: error => {
        this.end.set('failure');
        this.isInactive.set(isVendorInactive(error));
        if (this.isInactive()) this.orders.set(undefined);
      },
    });
  }

  protected loadMoreOrders(): void {
    this.end.set('more');
    this.getOrders(this.limit + ORDERS_PER_PAGE);
  }

  protected onClickViewDetails(order: VendorOrderView): void {
    void this.navigation.navigateForward('vendor-order-details', { state: { orderDocId: order.id, order } });
  }

  protected checkProductsToDeliver(): void {
    void this.navigation.navigateForward('vendor-products-deliver');
  }

  /** On a tall screen one page leaves nothing to scroll, so the infinite scroll would never ask for the next. */
  private async fillScreen(): Promise<void> {
    const { clientHeight, scrollHeight } = await this.content().getScrollElement();
    if (clientHeight && scrollHeight <= clientHeight && !this.query?.signal.aborted) this.loadMoreOrders();
  }
}
