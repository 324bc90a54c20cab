import type { Product } from '#domain/product/product';
import { listItem } from '#domain/product/product-list-item';
import { withoutCosts } from './products.rules.ts';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';

/** Lists that somebody has put together, with a copy of each product. */
const lists = ['widgets/{id}/products', 'features/bestsellers/products'];

/** They show the product as it is now. */
export const syncProductCopies = onWrite<Product>(
  'products/{id}',
  async ({ after: product, ids: [id] }, tx) => {
    const copies = await Promise.all(lists.map(list => tx.findInCollectionGroup(list, '$id', id!)));
    for (const copy of copies.flat()) await (product ? renew(copy, tx) : tx.delete(copy));
  },
);

/** Whoever adds a product to such a list sends what a phone knew of it. */
export const syncAddedCopies = lists.map(list =>
  onWrite<object>(`${list}/{productId}`, async ({ after: copy, path }, tx) => {
    if (copy) await renew(path, tx);
  }),
);

async function renew(copy: string, tx: Transaction): Promise<void> {
  const product = await tx.read<Product>(`products/${copy.split('/').at(-1)}`);
  if (product) await tx.update(copy, { data: withoutCosts(listItem(product).data) });
}
