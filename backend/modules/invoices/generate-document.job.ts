import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import { createDocument, documentFields, isDocumentOutdated, type DocumentKind } from './order-documents.ts';

export interface DocumentRequest {
  kind: DocumentKind;
  /** The order's document id. */
  id: string;
}

/** Generates an order's invoice, credit note or resale invoice, and links it from the order. */
export const generateOrderDocument = defineJob(
  'generateOrderDocument',
  async ({ kind, id }, backend: BackendContext) => {
    const path = `orders/${id}` as const;
    const order = await backend.store.read(path);
    if (!order) return;
    const link = await createDocument(kind, order, backend);
    return async tx => {
      const current = await tx.read(path);
      // The change that outdated this invoice has queued another job, which may even have finished first.
      if (!current || isDocumentOutdated(kind, order, current)) return;
      await tx.update(path, { [documentFields[kind]]: link });
    };
  },
);
