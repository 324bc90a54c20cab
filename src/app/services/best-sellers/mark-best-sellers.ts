import type { ProductListItem } from '#domain/product/product-list-item';
import { BEST_SELLERS_PATH } from '#domain/promo/best-seller';
import type { Documents } from '#app/platform/cloud/documents';

/** Sets `isAdded` on the products that are best sellers. */
export async function markBestSellers(documents: Documents, products: readonly ProductListItem[]) {
  const added = new Set((await documents.list(BEST_SELLERS_PATH)).map(({ id }) => id));
  return products.map(product => ({ ...product, isAdded: added.has(product.id) }));
}
