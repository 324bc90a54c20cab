import { inject, Service } from '@angular/core';
import { ApiError } from '#domain/cloud/api-error';
import type { ProductSearchResult, ProductSearchRequest as Search } from '#domain/search/product-search';
import { Functions } from '#app/platform/cloud/functions';
import { LocalStore } from '#app/platform/storage/local-store';
import { SearchKey } from '../auth/search-key.ts';

/** Searches products with the cached search key. On failure, refreshes the key and retries once. */
@Service()
export class ProductSearch {
  private readonly functions = inject(Functions);
  private readonly searchKey = inject(SearchKey);
  private readonly store = inject(LocalStore);

  async find(search: Omit<Search, 'key'>): Promise<ProductSearchResult> {
    try {
      return await this.findOnce(search);
    } catch (error) {
      await this.searchKey.generateSearchKey(error instanceof ApiError && error.code === 'denied');
      return this.findOnce(search);
    }
  }

  private async findOnce(search: Omit<Search, 'key'>): Promise<ProductSearchResult> {
    const stored = await this.store.get('searchKey');
    if (!stored) throw new ApiError('denied', 'No search key is cached');
    return this.functions.call('search-findProducts', { ...search, key: stored.key } satisfies Search);
  }
}
