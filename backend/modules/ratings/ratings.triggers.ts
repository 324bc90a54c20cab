import type { ProductPath } from '#domain/cart/product-path';
import { fieldOp } from '#domain/cloud/values';
import { summarizeRatings, type Rating } from '#domain/rating/rating';
import { MAX_QUERY_ROWS } from '#backend/engine/store/query-sql';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';

const countedStars = (rating?: Rating) => (rating?.status === 'approved' ? rating.rating : undefined);

/** Keeps a product's `rating` equal to the summary of its approved ratings. */
export const updateRatingSummary = onWrite(
  'products/{id}/ratings/{uid}',
  async ({ before, after, ids: [id] }, tx) => {
    const path = `products/${id}` as const;
    if (countedStars(before) === countedStars(after) || !(await tx.read(path))) return;
    const approved = await listApproved(path, tx);
    await tx.update(path, { rating: approved.length ? summarizeRatings(approved) : fieldOp.delete });
  },
);

async function listApproved(productPath: ProductPath, tx: Transaction, afterId?: string): Promise<Rating[]> {
  const page = await tx.list(`${productPath}/ratings`, {
    where: [['status', '==', 'approved']],
    ...(afterId && { after: [afterId, afterId] }),
  });
  return page.length < MAX_QUERY_ROWS
    ? page
    : [...page, ...(await listApproved(productPath, tx, page.at(-1)!.id))];
}
