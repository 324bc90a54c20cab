import { signal, type WritableSignal } from '@angular/core';
import type { AppliedFilters, ShopFilterSelection } from '#domain/filter/filter';
import type { ProductListItem } from '#domain/product/product-list-item';
import type { Topic } from '#app/bus/bus';
import { activePageBus } from '#app/bus/screen-bus';
import type { ListEnd } from '#app/components/ui/load-more/load-more.component';
import type { Sorting } from '#app/services/filters/filters.topics';
import type { ListSource } from './list-source.ts';

/**
 * The products of one page, as far as somebody has scrolled. They are either sorted or filtered: the one ends the
 * other.
 */
export class ListedProducts {
  /** Undefined while a list is on its way. */
  readonly products = signal<readonly ProductListItem[] | undefined>(undefined);
  readonly end = signal<ListEnd>('more');
  /** The request that is to be answered. */
  readonly asked = signal<Topic>('product:getProducts');
  readonly filters: WritableSignal<AppliedFilters>;

  private readonly bus = activePageBus('shop-page');
  private readonly whose: ListSource;
  private sorting: Sorting | undefined;
  private filterPage = 0;

  constructor(whose: ListSource) {
    this.whose = whose;
    this.filters = signal(noFilters(whose));
  }

  /** At each visit: a page that lies under another hears nothing, since the other asks under the same names. */
  follow(): void {
    this.bus.on('product:publishProducts', products => this.products.set(products));
    this.bus.on('product:noProductAvailable', () => this.products.set([]));
    this.bus.on('product:productsLimitReached', () => this.end.set('nothing'));
    this.bus.on('requestFailed', request => {
      if (request === this.asked()) this.end.set('failure');
    });
    if (!this.products()) this.ask();
  }

  sortBy(sorting?: Sorting): void {
    this.sorting = sorting;
    this.filters.set(noFilters(this.whose));
    this.ask();
  }

  filterBy(selection: ShopFilterSelection): void {
    this.sorting = undefined;
    if (selection.clearAll) this.filters.set(noFilters(this.whose));
    else {
      const { clearAll: _, parentObj: parentFilterObj, ...chosen } = selection;
      this.filters.set({ ...chosen, parentFilterObj, active: true });
    }
    this.ask();
  }

  ask(): void {
    this.products.set(undefined);
    this.filterPage = 0;
    this.request('product:getProducts', 'filters:sortByAttribute');
  }

  loadMore(): void {
    if (this.end() === 'more') this.filterPage += 1; // otherwise once more the one that did not come
    this.request('product:loadMoreProducts', 'filters:sortLoadMoreProducts');
  }

  private request(
    popular: 'product:getProducts' | 'product:loadMoreProducts',
    sorted: 'filters:sortByAttribute' | 'filters:sortLoadMoreProducts',
  ): void {
    const { id, kind, searchedAs } = this.whose;
    this.end.set('more');
    if (kind !== 'vendor' && this.filters().active) {
      this.asked.set('filters:filterByAttributes');
      this.bus.publish('filters:filterByAttributes', this.filters(), searchedAs, kind, this.filterPage);
    } else if (kind !== 'vendor' && this.sorting) {
      this.asked.set(sorted);
      this.bus.publish(sorted, id, kind, ...this.sorting);
    } else {
      this.asked.set(popular);
      this.bus.publish(popular, id, kind);
    }
  }
}

const noFilters = ({ kind }: ListSource): AppliedFilters => ({
  parentFilterObj: { type: kind === 'brands' ? 'categories' : 'brands', ids: [] },
  priceRange: { lower: 1, upper: 2500 },
  discountRange: [0, 100],
  ratingRange: [0, 5],
  adminFilters: [],
  active: false,
});
