import { defineJob } from '#backend/engine/store/job';

/** Marks an abandoned payment as failed, which releases the reserved stock and lets the customer retry. */
export const expirePayment = defineJob('expirePayment', async orderDocId => async tx => {
  const path = `orders/${orderDocId}` as const;
  const order = await tx.read(path);
  if (order?.status !== 'Pending' || order.payment.status !== 'pending' || order.payment.completed) return;
  // A running attempt has its own timeout, which marks the order.
  const attempt = order.paymentAttemptId && (await tx.read(`paymentAttempts/${order.paymentAttemptId}`));
  if (!attempt || attempt.status !== 'started') await tx.update(path, { 'payment.status': 'failed' });
});
