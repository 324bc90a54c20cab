import { computed, linkedSignal, signal, type Signal } from '@angular/core';
import type { AppliedFilters, ShopFilterSelection } from '#domain/filter/filter';
import type { ProductListItem } from '#domain/product/product-list-item';
import type { ProductSorting } from '#domain/search/product-search';
import type { Topic } from '#app/bus/bus';
import { activePageBus } from '#app/bus/screen-bus';
import type { ListEnd } from '#app/components/ui/load-more/load-more.component';
import type { ListSource } from './list-source.ts';

/** A paginated product list, which can be sorted and filtered. */
export class PaginatedProducts {
  /** Undefined while the first page is loading. */
  readonly products = signal<readonly ProductListItem[] | undefined>(undefined);
  readonly end = signal<ListEnd>('more');
  /** Topic of the latest request. */
  readonly pendingTopic = signal<Topic>('product:getProducts');
  readonly filters = linkedSignal(() => defaultFilters(this.source()));

  private readonly bus = activePageBus('shop-page');
  private readonly source: Signal<ListSource | undefined>;
  private readonly sorting = signal<ProductSorting | undefined>(undefined);
  private readonly sortedFilters = computed(() => ({ ...this.filters(), sorting: this.sorting() }));
  private filterPage = 0;

  constructor(source: Signal<ListSource | undefined>) {
    this.source = source;
  }

  /** Subscribes for one visit. A covered page must not listen, because the page on top uses the same topics. */
  subscribe(): void {
    this.bus.on('product:publishProducts', products => this.products.set(products));
    this.bus.on('product:noProductAvailable', () => this.products.set([]));
    this.bus.on('product:productsLimitReached', () => this.end.set('nothing'));
    this.bus.on('requestFailed', request => {
      if (request === this.pendingTopic()) this.end.set('failure');
    });
    // A new array re-enables infinite scrolling, in case a page was still loading when this list was covered.
    if (this.products()?.length) this.products.set([...this.products()!]);
    else this.reload();
  }

  sortBy(sorting?: ProductSorting): void {
    this.sorting.set(sorting);
    this.reload();
  }

  filterBy(selection: ShopFilterSelection): void {
    if (selection.clearAll) {
      this.sorting.set(undefined);
      this.filters.set(defaultFilters(this.source()));
    } else {
      const { clearAll: _, parentObj: parentFilterObj, ...chosen } = selection;
      this.filters.set({ ...chosen, parentFilterObj, active: true });
    }
    this.reload();
  }

  reload(): void {
    this.products.set(undefined);
    this.filterPage = 0;
    this.request('product:getProducts', 'filters:sortByAttribute');
  }

  loadMore(): void {
    if (this.end() === 'more') this.filterPage += 1; // otherwise retry the page that failed
    this.request('product:loadMoreProducts', 'filters:sortLoadMoreProducts');
  }

  private request(
    defaultTopic: 'product:getProducts' | 'product:loadMoreProducts',
    sortedTopic: 'filters:sortByAttribute' | 'filters:sortLoadMoreProducts',
  ): void {
    const source = this.source();
    if (!source) return;
    const { id, kind } = source;
    const sorting = this.sorting();
    this.end.set('more');
    if (kind !== 'vendor' && this.filters().active) {
      this.pendingTopic.set('filters:filterByAttributes');
      this.bus.publish('filters:filterByAttributes', this.sortedFilters(), id, kind, this.filterPage);
    } else if (kind !== 'vendor' && sorting) {
      this.pendingTopic.set(sortedTopic);
      this.bus.publish(sortedTopic, id, kind, ...sorting);
    } else {
      this.pendingTopic.set(defaultTopic);
      this.bus.publish(defaultTopic, id, kind);
    }
  }
}

const defaultFilters = (source?: ListSource): AppliedFilters => ({
  parentFilterObj: { type: source?.kind === 'brands' ? 'categories' : 'brands', ids: [] },
  priceRange: { lower: 1, upper: 2500 },
  discountRange: [0, 100],
  ratingRange: [0, 5],
  adminFilters: [],
  active: false,
});
