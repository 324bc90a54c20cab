import { isReadyToComplete } from '#domain/order/ready-to-complete';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';

const BATCH_SIZE = 100;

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
