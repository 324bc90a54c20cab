import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import { SharedProducts } from '../shared/shared-products.ts';
import { SearchResults } from './search-results.ts';
import { availabilityFilter } from './availability-filter.ts';
import { ProductSearch } from './product-search.ts';
import type { SearchMode } from './search-engine.topics.ts';

/** Full-text product search for customers. */
@Service()
export class SearchEngineService {
  private readonly bus = serviceBus('search-engine-service');
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly products = inject(SharedProducts);
  private readonly search = inject(ProductSearch);
  private readonly store = inject(LocalStore);

  private readonly results = new SearchResults({
    onResults: products => this.bus.publish('search-engine:productSearchResults', products),
    onEmpty: () => this.bus.publish('search-engine:noSearchProductsAvailable'),
    onEnd: () => this.bus.publish('search-engine:noMoreSearchProducts'),
  });

  initializeSubscriptions(): void {
    this.bus.on('search-engine:alogoliaSearchProducts', (...search) =>
      this.alogoliaSearchProducts(...search),
    );
  }

  /** Records a search term for analytics. Searches by guests are not recorded. */
  saveAnalytics(text: string): Promise<void> {
    return this.errors.guard('search-engine-service:saveAnalytics', async () => {
      const uid = await this.store.get('uid');
      if (!uid) return;
      const searchedAt = new Date();
      await this.documents.add(`users/${uid}/analytics/search/data`, {
        value: text,
        searchedAt,
        source: 'app',
      });
    });
  }

  private async alogoliaSearchProducts(text: string, page: number, mode: SearchMode): Promise<void> {
    void this.saveAnalytics(text);
    if (mode === 'new_search') this.results.reset();
    const find = async () => {
      const filter = availabilityFilter(await this.products.checkRegionIdForApi());
      return this.search.find({ text, page, filter });
    };
    await this.results.add(page, find());
  }
}
