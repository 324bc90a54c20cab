import type { Order } from '#domain/order/order';
import { isBillable } from '#domain/order/order-balance';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import {
  isDocumentOutdated,
  isInvoiceCancelled,
  isInvoiceOutdated,
  type DocumentKind,
} from './order-documents.ts';

/** Queues the documents that a change of an order calls for. */
export const scheduleOrderDocuments = onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => {
  if (!after) return;
  const enqueue = (kind: DocumentKind) => tx.enqueue('generateOrderDocument', { kind, id: id! });
  if (await needsInvoice(before, after, tx)) await enqueue('invoice');
  if (!before) return;
  if (
    isInvoiceCancelled(after) &&
    (after.status !== before.status || isDocumentOutdated('creditNote', before, after)) &&
    (await needsCreditNote(before, after, tx))
  )
    await enqueue('creditNote');
  if (after.resale && (!before.resale || isDocumentOutdated('resaleInvoice', before, after)))
    await enqueue('resaleInvoice');
});

/** An order without an invoice has nothing to credit. The invoice may still be in the queue. */
async function needsCreditNote(before: Order, after: Order, tx: Transaction): Promise<boolean> {
  const purchaseOrderId = after.subscription?.purchaseOrderId;
  const invoicedOrder = purchaseOrderId ? await tx.read(`orders/${purchaseOrderId}`) : after;
  return invoicedOrder?.invoice !== undefined || (await needsInvoice(undefined, before, tx));
}

/** An order is invoiced once it is paid or due in cash. An existing invoice follows its amounts in any case. */
async function needsInvoice(before: Order | undefined, after: Order, tx: Transaction): Promise<boolean> {
  if (before && after.invoice) return isInvoiceOutdated(before, after);
  // The order that bought the subscription has invoiced all of its deliveries.
  if (after.subscription?.purchaseOrderId) return false;
  if (!isBillable(after) || (before && isBillable(before) && !isInvoiceOutdated(before, after))) return false;
  return (await readSettings(tx, 'payment/info')).generateInvoice;
}
