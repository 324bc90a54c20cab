import type { ProductListItem } from '#domain/product/product-list-item';
import type { ProductSearchResult } from '#domain/search/product-search';

interface Told {
  found(products: ProductListItem[]): void;
  none(): void;
  noMore(): void;
}

/** All that one search has found so far. */
export class SearchResults {
  private products: readonly ProductListItem[] = [];
  private readonly tell: Told;

  constructor(tell: Told) {
    this.tell = tell;
  }

  reset(): void {
    this.products = [];
  }

  /** An answer that comes late, after another search has begun, is left out. */
  async add(page: number, search: Promise<ProductSearchResult>, isShown = () => true): Promise<void> {
    const before = this.products;
    const { products, pages } = await search;
    if (this.products !== before || !isShown()) return;
    if (!pages) return this.tell.none();
    if (!products.length && page >= pages) return this.tell.noMore();
    this.products = [...before, ...products];
    this.tell.found([...this.products]);
  }
}
