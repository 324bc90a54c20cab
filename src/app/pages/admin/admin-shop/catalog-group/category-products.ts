/*
 * Feeds a products tab from two lists behind one search signal. `loaded` gets the text while its
 * end is 'nothing', and `found` gets it otherwise, so at least one of them has an empty search at
 * any time. The returned `list` switches to `found` once that has a searched text, and back to
 * `loaded` when it has none.
 */
import { computed, inject, signal } from '@angular/core';
import { equals } from '#domain/search/filter-expression';
import { PagedList, ResourceList } from '#app/components/admin/index';
import { ProductAdministration } from '#app/services/product/product-administration';
import { StaffProductSearch } from '#app/services/search-engine/staff-product-search';

const topics = {
  category: {
    request: 'product:getProductsForCategory',
    rows: 'product:publishProductsForCategory',
    empty: 'product:noProducts',
  },
  subcategory: {
    request: 'product:getProductsForSubcategory',
    rows: 'product:publishProductsForSubcategory',
    empty: 'product:noProductsForSubcategory',
  },
} as const;

/**
 * State of the products tab of a category or subcategory. Create it in a field initializer of the page.
 * A list that is loaded completely is searched in place, and a longer one on the server.
 */
export function categoryProducts(kind: keyof typeof topics, id: string) {
  const administration = inject(ProductAdministration);
  const productSearch = inject(StaffProductSearch);
  const search = signal('');
  const { request, rows, empty } = topics[kind];

  const loaded: ResourceList<typeof rows> = new ResourceList({
    request: limit => [request, id, limit],
    // The last element of a response names its category, so rows published for another one are
    // refused.
    accepts: response => response.at(-1) === id,
    rows,
    empty,
    stop: ['product:removeCategoryProductsSub', id],
    search: () => (loaded.end() === 'nothing' ? search() : ''),
    reorder: (product, sortedAt) => administration.updateproductsPosition(product.id, sortedAt),
  });
  const found = new PagedList({
    search: () => (loaded.end() === 'nothing' ? '' : search()),
    load: async (text, page) => {
      if (!text) return { rows: [], hasMore: false };
      const { products, pages } = await productSearch.find(text, page, [equals('categoryId', id)]);
      // `id` follows the spread so that it wins over an `id` inside `data`. Pages count from 0: of
      // 3 pages, page 1 has more (2 < 3) and page 2 has not.
      return { rows: products.map(({ id, data }) => ({ ...data, id })), hasMore: page + 1 < pages };
    },
  });
  return { search, list: computed(() => (found.searchedText() ? found : loaded)) };
}

export type CategoryProducts = ReturnType<typeof categoryProducts>;
