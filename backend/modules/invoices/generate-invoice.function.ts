import { z } from 'zod';
import { idSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { managesOrders } from '../orders/status/find-order.ts';
import { createDocument, isInvoiceOutdated } from './order-documents.ts';

const notGenerated = { status: 'not_generated' };

/**
 * Generates the invoice of an order in any status, replacing an existing one. A subscription's day has none if its purchase has
 * invoiced it.
 */
export const generateInvoiceByAdmin = callable({
  name: 'orders-generateInvoiceByAdmin',
  allow: managesOrders,
  input: z.object({ orderId: idSchema }),
  run: async ({ orderId: orderDocId }, { backend }) => {
    const path = `orders/${orderDocId}` as const;
    const order = await backend.store.read(path);
    if (!order || order.subscription?.purchaseOrderId) return notGenerated;
    const invoice = await createDocument('invoice', order, backend);
    return backend.store.transaction(async tx => {
      const current = await tx.read(path);
      if (!current || isInvoiceOutdated(order, current)) return notGenerated;
      await tx.update(path, { invoice });
      return invoice;
    });
  },
});
