import type { ProductListItem } from '#domain/product/product-list-item';
import type { ProductSearchResult } from '#domain/search/product-search';

interface SearchListener {
  onResults(products: ProductListItem[]): void;
  onEmpty(): void;
  onEnd(): void;
}

/** Accumulates the result pages of one search. */
export class SearchResults {
  private products: readonly ProductListItem[] = [];
  private readonly listener: SearchListener;

  constructor(listener: SearchListener) {
    this.listener = listener;
  }

  reset(): void {
    this.products = [];
  }

  /** Appends a page. Ignores a response or failure that arrives after another search has started. */
  async add(page: number, search: Promise<ProductSearchResult>, isCurrent = () => true): Promise<void> {
    const before = this.products;
    const isReplaced = () => this.products !== before || !isCurrent();
    const result = await search.catch((error: unknown) => {
      if (!isReplaced()) throw error;
    });
    if (!result || isReplaced()) return;
    const { products, pages } = result;
    if (!pages) return this.listener.onEmpty();
    if (!products.length && page >= pages) return this.listener.onEnd();
    this.products = [...before, ...products];
    this.listener.onResults([...this.products]);
  }
}
