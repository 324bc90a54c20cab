import type { Order } from '#domain/order/order';
import { isBillable } from '#domain/order/order-balance';
import { readSettings } from '#domain/settings/read-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { listPurchasedDeliveries } from '../subscriptions/purchased-deliveries.ts';
import {
  isDocumentOutdated,
  isCredited,
  isInvoiceOutdated,
  readInvoicedOrder,
  type DocumentKind,
} from './order-documents.ts';

/** Queues the documents that a change of an order calls for. */
export const scheduleOrderDocuments = onWrite('orders/{id}', async ({ before, after, ids: [id] }, tx) => {
  if (!after) return;
  const enqueue = (kind: DocumentKind, orderDocId = id!) =>
    tx.enqueue('generateOrderDocument', { kind, id: orderDocId });
  if (await needsInvoice(before, after, tx)) await enqueue('invoice');
  if (!before) return;
  // An order can be called off before its invoice is generated.
  const isFirstInvoice = !before.invoice && !!after.invoice;
  if (
    // Staff can find that nothing goes back after all.
    (isCredited(after) || after.creditNote) &&
    (isFirstInvoice || after.status !== before.status || isDocumentOutdated('creditNote', before, after)) &&
    // A subscription's day that was called off unpaid has left its purchase.
    (await readInvoicedOrder((await tx.read(`orders/${id!}`))!, tx)).invoice
  )
    await enqueue('creditNote');
  if (isFirstInvoice && after.products.some(({ orderType }) => orderType === 'subscription'))
    for (const delivery of await listPurchasedDeliveries(id!, after.userId, tx))
      if (isCredited(delivery)) await enqueue('creditNote', delivery.id);
  if (after.resale && (!before.resale || isDocumentOutdated('resaleInvoice', before, after)))
    await enqueue('resaleInvoice');
});

/** An order is invoiced once it is paid or due in cash. An existing invoice follows its amounts in any case. */
async function needsInvoice(before: Order | undefined, after: Order, tx: Transaction): Promise<boolean> {
  if (before && after.invoice) return isInvoiceOutdated(before, after);
  // The order that bought the subscription has invoiced all of its deliveries.
  if (after.subscription?.purchaseOrderId) return false;
  if (!isBillable(after) || (before && isBillable(before) && !isInvoiceOutdated(before, after))) return false;
  return (await readSettings(tx, 'payment/info')).generateInvoice;
}
