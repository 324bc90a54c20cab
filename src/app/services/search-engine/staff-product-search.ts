import { inject, Service } from '@angular/core';
import { allOf, equals } from '#domain/search/filter-expression';
import type { ProductSearchResult } from '#domain/search/product-search';
import { serviceBus } from '#app/bus/service-bus';
import { LocalStore } from '#app/platform/storage/local-store';
import { ProductSearch } from './product-search.ts';
import { SearchResults } from './search-results.ts';

/** Full-text product search for staff, without product options. Includes inactive products. */
@Service()
export class StaffProductSearch {
  private readonly bus = serviceBus('search-engine-service');
  private readonly search = inject(ProductSearch);
  private readonly store = inject(LocalStore);

  private readonly results = new SearchResults({
    onResults: products => this.bus.publish('product:publishProductsForAdminProducts', products),
    onEmpty: () => this.bus.publish('search-engine:noAdminSearchProductsAvailable'),
    onEnd: () => this.bus.publish('search-engine:noMoreAdminSearchProducts'),
  });

  initializeSubscriptions(): void {
    this.bus.on('search-engine:alogoliaSearchProductsForAdmin', async (text, page, mode) => {
      if (mode === 'new_search') this.results.reset();
      await this.results.add(page, this.find(text, page));
    });
  }

  /** Pages count from 0. A vendor finds only their own products. */
  async find(text: string, page: number, conditions: readonly string[] = []): Promise<ProductSearchResult> {
    const isVendor = (await this.store.get('userRole')) === 'vendor';
    const vendorFilter = isVendor ? [equals('vendorId', (await this.store.get('uid')) ?? '')] : [];
    const filter = allOf([equals('ptype', 'parent'), ...vendorFilter, ...conditions]);
    return this.search.find({ text, page, filter });
  }
}
