import { inject, Service } from '@angular/core';
import type { WithId } from '#domain/cloud/values';
import type { Product } from '#domain/product/product';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';
import { availabilityFilter } from '../search-engine/availability-filter.ts';
import { ProductSearch } from '../search-engine/product-search.ts';
import { flattenListItem, SharedProducts } from '../shared/shared-products.ts';

/** Finds products similar to a given product. */
@Service()
export class SimilarProducts {
  private readonly config = inject(ConfigService);
  private readonly products = inject(SharedProducts);
  private readonly search = inject(ProductSearch);
  private readonly store = inject(LocalStore);

  async find(
    { prodName = '', searchKeywords = [], categories }: Product,
    id: string,
  ): Promise<WithId<Product>[]> {
    // Guests have no search key if search requires sign-in.
    if (!this.config.environment.openAlgoliaSearch && !(await this.store.get('searchKey'))) return [];
    const like = { text: [prodName, ...searchKeywords].join(' '), categories: categories ?? [] };
    const filter = availabilityFilter(await this.products.checkRegionIdForApi());
    const { products } = await this.search.find({ like, filter, page: 0 });
    return products.filter(product => product.id !== id).map(flattenListItem);
  }
}
