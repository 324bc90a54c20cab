import type { Query } from '#domain/cloud/query';
import type { DocumentStore } from './store.ts';

/** Deletes all matching documents in small transactions, so that other writes are not blocked for long. */
export async function deleteInBatches(collection: string, query: Query, store: DocumentStore): Promise<void> {
  for (;;) {
    const documents = await store.list(collection, { ...query, limit: 100 });
    if (!documents.length) return;
    await store.transaction(async tx => {
      for (const { id } of documents) await tx.delete(`${collection}/${id}`);
    });
  }
}
