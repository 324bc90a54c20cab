import type { ProductPath } from '#domain/cart/product-path';
import { filterValues } from '#domain/filter/filter';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import type { DocumentStore } from '#backend/engine/store/store';
import { onWrite } from '#backend/engine/store/trigger';

const PAGE_SIZE = 200;

export interface RenamedFilter {
  filterId: string;
  formerName: string;
}

/** Products keep their values of a filter under its name, so customers would find none of them after a new name. */
export const detectFilterRename = onWrite(
  'features/filters/list/{id}',
  async ({ before, after, ids: [id] }, tx) => {
    if (before && after && before.name !== after.name)
      await tx.enqueue('renameProductFilter', { filterId: id!, formerName: before.name });
  },
);

/** Moves the products' values to the filter's current name, which may have changed again since. */
export const renameProductFilter = defineJob(
  'renameProductFilter',
  async ({ filterId, formerName }, { store }: BackendContext) => {
    for await (const path of findFilteredProducts(store, formerName))
      await store.transaction(async tx => {
        const filters = await tx.list('features/filters/list');
        const renamed = filters.find(({ id }) => id === filterId);
        const product = await tx.read(path);
        const values = filterValues(product?.filters, formerName);
        if (!renamed || !values || renamed.name === formerName) return;
        // Filters of different categories can have the same name. The values of the others stay.
        const isShared = filters.some(({ name }) => name === formerName);
        const moved = isShared ? values.filter(value => renamed.values.includes(value)) : values;
        if (isShared && !moved.length) return;
        const { [formerName]: _, ...others } = product!.filters!;
        await tx.update(path, {
          filters: {
            ...(isShared ? product!.filters : others),
            [renamed.name]: [...new Set([...(filterValues(others, renamed.name) ?? []), ...moved])],
          },
        });
      });
  },
);

/** Yields the products and options that have values of the filter. */
async function* findFilteredProducts(store: DocumentStore, filterName: string): AsyncGenerator<ProductPath> {
  for (let lastId = ''; ;) {
    const page = await store.list('products', { where: [['$id', '>', lastId]], limit: PAGE_SIZE });
    for (const { id, filters, options } of page) {
      if (filterValues(filters, filterName)) yield `products/${id}`;
      if (!options?.length) continue;
      for (const option of await store.list(`products/${id}/options`))
        if (filterValues(option.filters, filterName)) yield `products/${id}/options/${option.id}`;
    }
    if (page.length < PAGE_SIZE) return;
    lastId = page.at(-1)!.id;
  }
}
