import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import { minutes } from '#backend/lib/rate-limiter';
import { callGateway } from './check-attempt.ts';
import { attemptPath, readAttempt } from './stored-attempt.ts';

const MAX_RETRY_DELAY_MINUTES = 6 * 60;

/** Returns unusable money through its gateway. It requeues itself, because the queue's own retries give up. */
export const refundPayment = defineJob('refundPayment', async ({ id, failures }, backend: BackendContext) => {
  const attempt = await readAttempt(id, backend.store);
  if (attempt?.status !== 'refunding') return;
  const isRefunded = await callGateway(attempt, backend, async gateway => {
    await gateway.refund(attempt, attempt.payment!);
    return true;
  });
  if (isRefunded) return tx => tx.update(attemptPath(id), { status: 'refunded' });
  const delay = minutes(Math.min(2 ** failures, MAX_RETRY_DELAY_MINUTES));
  return tx =>
    tx.enqueue('refundPayment', { id, failures: failures + 1 }, new Date(tx.now.getTime() + delay));
});
