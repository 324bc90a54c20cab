import { inject, Service } from '@angular/core';
import { Refused } from '#domain/cloud/refused';
import type { FoundProducts, ProductSearch as Search } from '#domain/search/product-search';
import { Functions } from '../../platform/cloud/functions.ts';
import { Store } from '../../platform/store/store.ts';
import { SearchKey } from '../auth/search-key.ts';

/** Searches the shop with the key that the phone has, and once more with a new one. */
@Service()
export class ProductSearch {
  private readonly functions = inject(Functions);
  private readonly searchKey = inject(SearchKey);
  private readonly store = inject(Store);

  async find(search: Omit<Search, 'key'>): Promise<FoundProducts> {
    try {
      return await this.findOnce(search);
    } catch (error) {
      await this.searchKey.generateSearchKey(error instanceof Refused && error.code === 'denied');
      return this.findOnce(search);
    }
  }

  private async findOnce(search: Omit<Search, 'key'>): Promise<FoundProducts> {
    const stored = await this.store.get('searchKey');
    if (!stored) throw new Refused('denied', 'The phone has no search key');
    return this.functions.call('search-findProducts', { ...search, key: stored.key } satisfies Search);
  }
}
