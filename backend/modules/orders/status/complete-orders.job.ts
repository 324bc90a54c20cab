import { isReadyToComplete } from '#domain/order/ready-to-complete';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import type { DocumentStore } from '#backend/engine/store/store';

const BATCH_SIZE = 100;
const MARKER = 'upgrades/completeOrders';

/** Completes the orders with nothing to deliver that earlier releases have left to staff, in the order of their ids. */
export const completeOrders = defineJob('completeOrders', async (afterId, { store }: BackendContext) => {
  const orders = await store.list('orders', {
    where: [
      ['status', '==', 'Confirmed'],
      ['$id', '>', afterId],
    ],
    limit: BATCH_SIZE,
  });
  return async tx => {
    for (const order of orders) if (isReadyToComplete(order)) await tx.enqueue('completeOrder', order.id);
    if (orders.length === BATCH_SIZE) await tx.enqueue('completeOrders', orders.at(-1)!.id);
  };
});

/** Starts the jobs at the first start of this release. */
export const enqueueOrderCompletion = (store: DocumentStore): Promise<void> =>
  store.transaction(async tx => {
    if (await tx.read(MARKER)) return;
    await tx.set(MARKER, { startedAt: tx.now });
    await tx.enqueue('completeOrders', '');
  });
