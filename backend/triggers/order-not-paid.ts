import type { Order } from '#domain/order/order';
import type { Backend } from '../backend.ts';
import { job } from './job.ts';

/** Nobody came back from the payment: the goods are there for others again, and the shopper can try once more. */
export const orderNotPaid = job<string, Backend>('orderNotPaid', async orderId => async tx => {
  const path = `orders/${orderId}`;
  const order = await tx.read<Order>(path);
  if (order?.status === 'Pending' && order.payment.status === 'pending' && !order.payment.completed)
    await tx.update(path, { 'payment.status': 'failed' });
});
