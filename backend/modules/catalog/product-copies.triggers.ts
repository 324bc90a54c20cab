import { listItem } from '#domain/product/product-list-item';
import type { PathOf } from '#domain/cloud/document-types';
import { withoutCosts } from './products.rules.ts';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';

/** Curated product lists. Each entry holds a denormalized copy of its product. */
const productLists = ['widgets/{id}/products', 'features/bestsellers/products'] as const;
type CopyPath = PathOf<`${(typeof productLists)[number]}/{productId}`>;

/** Returns the paths of the products' copies, with one query per list. The transaction caches the result. */
export async function findProductCopies(productIds: readonly string[], tx: Transaction): Promise<CopyPath[]> {
  const lookups = productLists.flatMap(list =>
    productIds.map(id => tx.findInCollectionGroup(list, '$id', id)),
  );
  return (await Promise.all(lookups)).flat();
}

/** Updates or deletes the copies of a product when the product changes. */
export const syncProductCopies = onWrite('products/{id}', async ({ after: product, ids: [id] }, tx) => {
  for (const copy of await findProductCopies([id!], tx))
    await (product ? refreshCopy(copy, tx) : tx.delete(copy));
});

/** Refreshes a copy when it is written, because the client may have sent stale product data. */
export const syncAddedCopies = productLists.map(list =>
  onWrite(`${list}/{productId}`, async ({ after: copy, path }, tx) => {
    if (copy) await refreshCopy(path, tx);
  }),
);

async function refreshCopy(copy: CopyPath, tx: Transaction): Promise<void> {
  const product = await tx.read(`products/${copy.split('/').at(-1)!}`);
  if (product) await tx.update(copy, { data: withoutCosts(listItem(product).data) });
}
