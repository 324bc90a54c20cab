import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  inject,
  linkedSignal,
  resource,
  signal,
} from '@angular/core';
import type { Order } from '#domain/order/order';
import { closedStatuses, openStatuses } from '#domain/order/order-status';
import { ADMIN_KIT, ResourceList } from '#app/components/admin/index';
import { TYPING_PAUSE_MS } from '#app/components/admin/list/paged-list';
import { OrderCardComponent } from '#app/components/order/order-card/order-card.component';
import { ProductsToDeliverComponent } from '#app/components/order/products-to-deliver/products-to-deliver.component';
import { EmptyStateComponent } from '#app/components/ui/empty-state/empty-state.component';
import { LoadMoreComponent } from '#app/components/ui/load-more/load-more.component';
import { ListFilterPipe } from '#app/components/ui/pipes/list-filter.pipe';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { IonButton, NavController } from '#app/platform/ionic';
import { TranslatePipe } from '#app/platform/labels/translate.pipe';
import { serverValue } from '#app/platform/signals/server-value';
import { followShopAsStaff } from '#app/services/order/follow-shop';
import { PickDropService } from '#app/services/pick-drop/pick-drop.service';
import { UserService } from '#app/services/user/user.service';
import { WaitingParcelsComponent, type WaitingJobs } from './waiting-parcels.component.ts';

/** How many further pages of orders a search loads before it asks whether to go on. */
const PAGES_PER_SEARCH = 10;
const MIN_CARD_HEIGHT_PX = 200;

/** The shop's open and closed orders, and the products that are still to be dispatched. */
@Component({
  selector: 'app-admin-orders',
  imports: [
    ADMIN_KIT,
    EmptyStateComponent,
    IonButton,
    LoadMoreComponent,
    OrderCardComponent,
    ProductsToDeliverComponent,
    TranslatePipe,
    WaitingParcelsComponent,
  ],
  host: { class: 'wide-page' },
  template: `
    <app-admin-page
      menu
      heading="ADMIN_ORDERS.header_text"
      searchLabel="ADMIN_ORDERS.search_order"
      [(search)]="searchOrder"
      [(tab)]="tab"
    >
      @for (view of orderTabs; track view.label) {
        <app-tab [label]="view.label">
          <!-- Only the active list is rendered, because every infinite scroll reacts to the page's scrolling. -->
          @if (tab() === $index) {
            @let list = view.list;
            @let jobs = waitingJobs();
            @let all = list.all();
            @if (jobs && all) {
              @if ($first && !searchOrder()) {
                <app-waiting-parcels [jobs]="jobs" (retry)="followWaitingJobs()" />
              }
              <div class="order-cards">
                @for (order of visibleOrders(); track order.id) {
                  <app-order-card
                    audience="staff"
                    [order]="order"
                    (viewed)="onClickViewDetails(order.orderId)"
                    (tracked)="onClickTrackOrder(order)"
                  />
                }
              </div>
              @if (!all.length) {
                <app-empty-state icon="cube-outline" [title]="view.emptyText | translate" />
              } @else {
                @let isSearching = foundOrders.isLoading() || (list.end() === 'more' && pagesToSearch() > 0);
                @if (foundOrders.error() || (isSearching && !visibleOrders().length)) {
                  <app-loading-state
                    [failed]="foundOrders.status() === 'error'"
                    (retry)="foundOrders.reload()"
                  />
                } @else if (searchOrder().trim() && list.end() === 'more') {
                  <ion-button
                    expand="block"
                    fill="outline"
                    [disabled]="pagesToSearch() > 0"
                    (click)="searchEarlierOrders()"
                  >
                    {{ (pagesToSearch() ? 'SHARED.please_wait' : 'ADMIN_ORDERS.search_earlier') | translate }}
                  </ion-button>
                } @else if (!visibleOrders().length && list.end() === 'nothing') {
                  <app-empty-state icon="search" [title]="'SHARED.no_data_to_show' | translate" />
                }
                <app-load-more
                  [rows]="all"
                  [end]="list.end()"
                  [loadingText]="view.loadingText | translate"
                  (loadMore)="list.loadMore()"
                />
              }
            } @else {
              <app-loading-state [for]="list.topic" (retry)="list.load()" />
            }
          }
        </app-tab>
      }
      <app-tab label="ADMIN_ORDERS.products">
        @if (ordersToPick.hasValue()) {
          <app-products-to-deliver
            [orders]="ordersToPick.value()"
            [search]="searchOrder()"
            (orderSelected)="onClickViewDetails($event)"
          />
        } @else if (showsProducts()) {
          <app-loading-state [failed]="ordersToPick.status() === 'error'" (retry)="ordersToPick.reload()" />
        }
      </app-tab>
    </app-admin-page>
  `,
})
export default class AdminOrdersPage {
  private readonly navigation = inject(NavController);
  private readonly orderIdPrefix = inject(ConfigService).environment.orderIdPrefix;
  private readonly users = inject(UserService);

  protected readonly tab = signal(0);
  protected readonly searchOrder = signal('');
  protected readonly showsProducts = computed(() => this.tab() === this.orderTabs.length);
  protected readonly ordersToPick = resource({
    params: () => this.showsProducts() || undefined,
    loader: () => this.users.getProductsNeedToDeliverForAdmin(),
  });

  protected readonly orderTabs = [
    {
      label: 'ADMIN_ORDERS.pending',
      statuses: openStatuses,
      emptyText: 'ADMIN_ORDERS.no_pending_orders',
      loadingText: 'ADMIN_ORDERS.loading_more_pending_orders',
      list: new ResourceList({
        request: ['user:getPendingOrdersForAdmin'],
        rows: 'user:publishPendingOrdersForAdmin',
        empty: 'user:noPendingOrdersForAdmin',
        stop: ['user:removePendingOrdersSubs'],
        paging: { request: ['user:loadMorePendingOrdersForAdmin'], end: 'user:noMorePendingOrdersForAdmin' },
      }),
    },
    {
      label: 'ADMIN_ORDERS.completed',
      statuses: closedStatuses,
      emptyText: 'ADMIN_ORDERS.no_completed_orders',
      loadingText: 'ADMIN_ORDERS.loading_more_completed_orders',
      list: new ResourceList({
        request: ['user:getCompletedOrdersForAdmin'],
        rows: 'user:publishCompletedOrdersForAdmin',
        empty: 'user:noCompletedOrdersForAdmin',
        stop: ['user:removeCompletedOrdersSubs'],
        paging: {
          request: ['user:loadMoreCompletedOrdersForAdmin'],
          end: 'user:noMoreCompletedOrdersForAdmin',
        },
      }),
    },
  ] as const;

  /**
   * The server does not search names of products, streets and family names, so the search goes on in further pages. If it has found
   * something, which can be all, such as an order number, or if matches fill the screen, staff decide.
   */
  protected readonly pagesToSearch = linkedSignal({
    source: () => `${this.tab()} ${this.searchOrder().trim()} ${this.hasEnoughOrders()}`,
    computation: (): number => (this.hasEnoughOrders() ? 0 : PAGES_PER_SEARCH),
  });

  /** What the server finds for the search text among all orders. */
  protected readonly foundOrders = resource({
    params: () => {
      const text = this.searchOrder().trim();
      const statuses = this.orderTabs[this.tab()]?.statuses;
      return text && statuses ? { text, statuses } : undefined;
    },
    loader: async ({ params: { text, statuses }, abortSignal }) => {
      await new Promise(resolve => setTimeout(resolve, TYPING_PAUSE_MS));
      return abortSignal.aborted ? [] : this.users.findOrders(text, statuses);
    },
  });

  private readonly hasEnoughOrders = computed(
    () =>
      (this.foundOrders.hasValue() && this.foundOrders.value().length > 0) ||
      this.visibleOrders().length * MIN_CARD_HEIGHT_PX >= innerHeight,
  );

  /** The loaded orders that contain the search text, then the found ones. The number is matched with its prefix. */
  protected readonly visibleOrders = computed(() => {
    const orders = this.orderTabs[this.tab()]?.list.all() ?? [];
    const rows = orders.map(order => ({ order, number: `${this.orderIdPrefix}${order.orderId ?? ''}` }));
    const matches = new ListFilterPipe().transform(rows, this.searchOrder().trim()).map(({ order }) => order);
    const found = this.foundOrders.hasValue() ? this.foundOrders.value() : [];
    return [...matches, ...found.filter(({ id }) => !matches.some(match => match.id === id))];
  });

  /** The parcels that are not delivered yet. The orders are shown also if these cannot be read. */
  protected readonly waitingJobs = serverValue<WaitingJobs>();
  private readonly pickDrop = inject(PickDropService);
  private waitingJobsSubscription: LiveSubscription | undefined;

  constructor() {
    // Read together with the orders. Marks and parcels that appear later would move the buttons under the finger.
    followShopAsStaff();
    afterRenderEffect(() => {
      if (this.searchOrder().trim() && !this.foundOrders.isLoading()) this.searchNextPage();
    });
    this.followWaitingJobs();
    inject(DestroyRef).onDestroy(() => this.waitingJobsSubscription?.stop());
  }

  /** The orders after which the next page was requested for the search. It can still be loading. */
  private searchedRows: readonly object[] | undefined;

  private searchNextPage(): void {
    const list = this.orderTabs[this.tab()]?.list;
    const rows = list?.all();
    if (!rows || list?.end() !== 'more' || !this.pagesToSearch() || rows === this.searchedRows) return;
    this.searchedRows = rows;
    this.pagesToSearch.update(pages => pages - 1);
    list.loadMore();
  }

  protected searchEarlierOrders(): void {
    this.pagesToSearch.set(PAGES_PER_SEARCH);
  }

  protected followWaitingJobs(): void {
    this.waitingJobsSubscription?.stop();
    this.waitingJobs.update(jobs => jobs && 'retrying');
    this.waitingJobsSubscription = this.pickDrop.watchWaitingJobs(
      jobs => this.waitingJobs.set(jobs),
      () => this.waitingJobs.update(jobs => (typeof jobs === 'object' ? jobs : 'failed')),
    );
  }

  /**
   * Neither the products nor the found orders are live, so they are read again on every visit. The old ones stay until then,
   * so that the list keeps its place.
   */
  ionViewWillEnter(): void {
    this.ordersToPick.reload();
    this.foundOrders.reload();
  }

  protected onClickViewDetails(orderId: Order['orderId']): void {
    void this.navigation.navigateForward('order-details', { state: { orderId } });
  }

  protected onClickTrackOrder({ orderId, deliveryAgentId, deliveryLatLng }: Order): void {
    void this.navigation.navigateForward('location-map', {
      state: { orderId, agentId: deliveryAgentId, deliveryLatLng },
    });
  }
}
