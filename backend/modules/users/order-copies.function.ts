import { z } from 'zod';
import { messagesPath } from '#domain/chat/chat-message';
import { ApiError } from '#domain/cloud/api-error';
import type { AnyPath } from '#domain/cloud/document-types';
import { isShopper } from '#backend/engine/access/caller';
import type { Transaction } from '#backend/engine/store/transaction';
import { idSchema } from '../arguments.ts';
import { callable } from '../callable.ts';
import { managesOrders } from '../orders/status/find-order.ts';

/**
 * users/{uid}/orders/{id}, and the chat message that mirrors it. Checkout does not create these records, and changing
 * one has no effect on orders/{id}, stock or payments.
 */
export interface OrderCopy {
  status?: string;
  products?: readonly { productId: string }[];
}

const copyPath = (uid: string, orderDocId: string) => `users/${uid}/orders/${orderDocId}` as const;

export const completeOrderCopy = callable({
  name: 'users-completeOrder',
  allow: managesOrders,
  input: z.object({ uid: idSchema, orderId: idSchema }),
  run: ({ uid, orderId: orderDocId }, { backend: { store } }) =>
    store.transaction(tx => setStatus(uid, orderDocId, 'Completed', tx)),
});

export const cancelOrderCopy = callable({
  name: 'users-cancelOrder',
  allow: isShopper,
  input: z.object({ orderId: idSchema }),
  run: ({ orderId: orderDocId }, { caller, backend: { store } }) =>
    store.transaction(tx => setStatus(caller.uid, orderDocId, 'Cancelled', tx)),
});

/** Removes a product's lines from the caller's copy and from its message. A record without lines is deleted. */
export const deleteProductFromOrderCopy = callable({
  name: 'users-deleteProductFromChatAndOrders',
  allow: isShopper,
  input: z.object({ orderId: idSchema, messageId: idSchema, productId: idSchema }),
  run: ({ orderId: orderDocId, messageId, productId }, { caller: { uid }, backend: { store } }) =>
    store.transaction(async tx => {
      const paths = [copyPath(uid, orderDocId), `${messagesPath(uid)}/${messageId}`];
      for (const path of paths) {
        // A repeated request finds nothing, and a message without lines is not a mirror.
        const { products: lines } = ((await tx.read(path)) ?? {}) as OrderCopy;
        if (!lines) continue;
        const products = lines.filter(line => line.productId !== productId);
        await (products.length ? tx.update(path as AnyPath, { products }) : tx.delete(path));
      }
      return { success: true };
    }),
});

async function setStatus(uid: string, orderDocId: string, status: string, tx: Transaction) {
  if (!(await tx.read(copyPath(uid, orderDocId)))) throw new ApiError('not-found', 'Order not found');
  await tx.update(copyPath(uid, orderDocId), { status });
  const [message] = await tx.list(messagesPath(uid), { where: [['orderId', '==', orderDocId]], limit: 1 });
  // A plain string, because a chat message cannot have the status "Completed" otherwise.
  if (message) await tx.update(`${messagesPath(uid)}/${message.id}` as AnyPath, { status });
  return { success: true };
}
