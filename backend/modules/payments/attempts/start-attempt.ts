import { ApiError } from '#domain/cloud/api-error';
import { endpoints } from '#domain/cloud/protocol';
import { toMinorUnits } from '#domain/payment/minor-units';
import type { PaymentAttempt, PaymentRequest } from '#domain/payment/payment-attempt';
import type { BackendContext } from '#backend/context';
import { logger } from '#backend/lib/logger';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';
import { rejectOrder } from '../../orders/checkout/reject-order.ts';
import { rejectPayment } from '../reject-payment.ts';
import { enqueueCheck } from './check-payment.job.ts';
import { checkAttempt, endAttempt } from './check-attempt.ts';
import { findOfferedAccount } from './offered-gateways.function.ts';
import { purposes } from './purposes.ts';
import { attemptPath, newAttemptId, readAttempt, type StoredAttempt } from './stored-attempt.ts';

/** Against card testing, in which stolen card numbers are tried with many small payments. */
const startLimiter = new SharedRateLimiter('payment-starts', 15, minutes(15));

export const returnPath = (id: string) => `${endpoints.pay}back/${id}`;

/**
 * Fixes the amount and creates the payment at the gateway. Returns the started attempt, or the previous attempt for
 * the same purpose if that turns out to be paid.
 */
export async function startAttempt(
  request: PaymentRequest,
  userId: string,
  backend: BackendContext,
): Promise<StoredAttempt> {
  const { store } = backend;
  const { gateway: name, method } = request;
  const handler = purposes[request.purpose.type];
  // Sandbox mode accepts no real cards, and one tester pays many times.
  if (!backend.isSandbox && !(await startLimiter.tryConsume(store, userId)))
    throw new ApiError('too-many', 'Too many payment attempts. Try again later.');

  const previousId = await handler.findPreviousAttempt?.(request.purpose, userId, store);
  const previous = previousId ? await checkAttempt(previousId, backend) : undefined;
  if (previous?.attempt.status === 'paid') return previous.attempt;

  const { currencyCode: currency } = await backend.environment();
  const account = await findOfferedAccount(name, backend);
  const user = await store.read(`users/${userId}`);
  if (!user || !account) rejectPayment('mode-not-offered');

  const id = newAttemptId();
  const attempt = await store.transaction(async tx => {
    const start = { id, userId, gateway: name, shownAmount: request.amount };
    const prepared = await handler.prepare(request.purpose, start, tx);
    const amount = toMinorUnits(prepared.amount, currency);
    if (amount <= 0 || amount !== toMinorUnits(request.amount, currency)) rejectOrder('order-changed');
    const fields: PaymentAttempt = {
      userId,
      gateway: name,
      accountKind: account.kind,
      purpose: prepared.purpose,
      amount,
      currency,
      status: 'started',
      createdAt: tx.now,
    };
    await tx.set(attemptPath(id), fields);
    await enqueueCheck({ id, step: 0 }, tx.now, tx);
    return { ...fields, id };
  });

  const payer = { id: userId, name: user.name, phoneNo: user.phoneNo, email: user.email, method };
  try {
    const started = await account.gateway.start(attempt, payer, backend.publicUrl + returnPath(id));
    await store.transaction(tx => tx.update(attemptPath(id), started));
    return { ...attempt, ...started };
  } catch (error) {
    logger.error(`Starting the payment ${id} failed:`, error);
    await store.transaction(async tx => endAttempt((await readAttempt(id, tx))!, 'failed', tx));
    throw new ApiError('unavailable', 'The payment gateway is not available');
  }
}
