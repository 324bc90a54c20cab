import type { Order } from '#domain/order/order';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';

/** Nobody came back from the payment: the goods are there for others again, and the shopper can try once more. */
export const expirePayment = defineJob<string, BackendContext>('orderNotPaid', async orderId => async tx => {
  const path = `orders/${orderId}`;
  const order = await tx.read<Order>(path);
  if (order?.status === 'Pending' && order.payment.status === 'pending' && !order.payment.completed)
    await tx.update(path, { 'payment.status': 'failed' });
});
