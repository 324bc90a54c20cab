import { computed, DestroyRef, inject, signal } from '@angular/core';
import type { ProductListItem } from '#domain/product/product-list-item';
import { screenBus } from '#app/bus/screen-bus';
import { AdminActions } from '#app/components/admin/index';
import type { ListState } from '#app/components/admin/list/list-state';
import type { ListEnd } from '#app/components/ui/load-more/load-more.component';
import { ConfigService } from '#app/platform/config/config.service';

/** State of the admin product list: one live page at a time. Create it in a field initializer. */
export class ProductPages implements ListState {
  readonly topic = 'product:getProductsForAdminProducts';
  readonly all = signal<readonly ProductListItem[] | undefined>(undefined);
  readonly visible = computed(() => this.all() ?? []);
  readonly end = (): ListEnd => 'nothing';
  /** The current page, counted from 0. */
  readonly index = signal(0);
  readonly hasNext = computed(() => this.visible().length >= this.pageSize && !this.isLastPage());

  private readonly actions = inject(AdminActions);
  private readonly bus = screenBus('admin-products-page');
  private readonly pageSize = inject(ConfigService).environment.shopProductsLimit;
  private readonly isLastPage = signal(false);
  /** The page that has been requested and has not arrived yet. */
  private pendingIndex: number | undefined;

  constructor() {
    const { bus } = this;
    bus.on('product:publishProductsForAdminProducts', products => this.show(products));
    bus.on('product:noProductsAvailable', () => this.show([]));
    bus.on('product:productsForAdminProductsLimitReached', () => {
      // Without a pending request, the last product of the current page has been deleted.
      if (this.pendingIndex === undefined) return this.load();
      this.pendingIndex = undefined;
      this.isLastPage.set(true);
    });
    bus.on('product:previousProductsForAdminProductsLimitReached', () => this.load());
    for (const topic of [
      'product:loadMoreProductsForAdminProducts',
      'product:loadPreviousProductsForAdminProducts',
    ] as const)
      bus.onFailure(topic, () => {
        this.pendingIndex = undefined;
        this.actions.report(false);
      });
    inject(DestroyRef).onDestroy(() => bus.publish('product:removeAdminProductsSub'));
  }

  /** Shows the first page. */
  load(): void {
    this.pendingIndex = 0;
    this.bus.publish(this.topic);
  }

  /** Shows the next page. */
  loadMore(): void {
    this.pendingIndex = this.index() + 1;
    this.bus.publish('product:loadMoreProductsForAdminProducts');
  }

  loadPrevious(): void {
    // A page that is defined by its end would miss the products that were added since.
    if (this.index() <= 1) return this.load();
    this.pendingIndex = this.index() - 1;
    this.bus.publish('product:loadPreviousProductsForAdminProducts');
  }

  private show(products: readonly ProductListItem[]): void {
    this.all.set(products);
    this.index.set(this.pendingIndex ?? this.index());
    this.pendingIndex = undefined;
    this.isLastPage.set(false);
  }
}
