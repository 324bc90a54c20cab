import type { Query } from '#domain/cloud/query';
import type { DocumentStore } from './store.ts';

/** Deletes all matching documents in small transactions, so that other writes are not blocked for long. */
export async function deleteInBatches(collection: string, query: Query, store: DocumentStore): Promise<void> {
  for (;;) {
    const documents = await store.list(collection, { ...query, limit: 100 });
    if (!documents.length) return;
    const ids = documents.map(({ id }) => id);
    await store.transaction(async tx => {
      // Some may have changed, such as an expired quote that the customer has just requested again.
      const where = [...(query.where ?? []), ['$id', 'in', ids] as const];
      for (const { id } of await tx.list(collection, { where })) await tx.delete(`${collection}/${id}`);
    });
  }
}
