import { ApiError } from '#domain/cloud/api-error';
import type { AttemptStatus } from '#domain/payment/payment-attempt';
import type { BackendContext } from '#backend/context';
import type { Transaction } from '#backend/engine/store/transaction';
import type { ApprovedPayment, Gateway, GatewayPayment } from '#backend/integrations/payments/gateway';
import { logger } from '#backend/lib/logger';
import { minutes } from '#backend/lib/rate-limiter';
import type { Reader } from './purpose-handler.ts';
import { purposes } from './purposes.ts';
import { attemptPath, awaitsMoney, readAttempt, type StoredAttempt } from './stored-attempt.ts';

/** After this time an unpaid checkout counts as ended. */
const CHECKOUT_TIMEOUT_MS = minutes(30);
/** After this time an attempt ends even without a clear answer, so that its order releases the stock. */
const ATTEMPT_TIMEOUT_MS = minutes(60);

interface CheckResult {
  attempt: StoredAttempt;
  /** The gateway could not be asked, so the attempt must be checked again. */
  isUnanswered: boolean;
}

/**
 * Asks the gateway about an attempt and acts on the answer. This is the only way in which gateway money is recorded.
 * It is safe to call at any time and concurrently. `hasEnded`: the customer has left the checkout.
 */
export async function checkAttempt(
  id: string,
  backend: BackendContext,
  { hasEnded = false } = {},
): Promise<CheckResult> {
  const { store } = backend;
  const known = await readAttempt(id, store);
  if (!known) throw new ApiError('not-found', 'Payment not found');
  if (!awaitsMoney(known)) return { attempt: known, isUnanswered: false };

  const payment = await callGateway(known, backend, gateway => fetchAndCapture(known, gateway, store));
  const attempt = await store.transaction(async tx => {
    const current = (await readAttempt(id, tx))!;
    if (awaitsMoney(current)) await updateAttempt(current, payment, hasEnded, tx);
    return (await readAttempt(id, tx))!;
  });
  if (attempt.status !== 'started' && (payment?.is === 'unpaid' || payment?.is === 'declined'))
    await callGateway(attempt, backend, async gateway => {
      if (attempt.reference && awaitsMoney(attempt)) await gateway.cancel?.(attempt);
    });
  return { attempt, isUnanswered: !payment };
}

/** Runs a request against the attempt's gateway, even a deactivated one. Logs a failure and returns undefined. */
export async function callGateway<Result>(
  { id, gateway: name, accountKind }: StoredAttempt,
  { gateways }: BackendContext,
  request: (gateway: Gateway) => Promise<Result>,
): Promise<Result | undefined> {
  try {
    const account = await gateways.account(name);
    if (account?.kind !== accountKind) throw new Error(`No ${accountKind} keys are available for ${name}`);
    return await request(account.gateway);
  } catch (error) {
    logger.error(`A gateway request for the payment ${id} failed:`, error);
    return undefined;
  }
}

/** Captures an approved payment if its money can be used, and returns the payment's state after that. */
async function fetchAndCapture(
  attempt: StoredAttempt,
  gateway: Gateway,
  reader: Reader,
): Promise<GatewayPayment> {
  const payment = await gateway.fetchPayment(attempt);
  if (payment.is !== 'approved' || !(await isUsable(attempt, payment, reader))) return payment;
  return (await gateway.capture?.(attempt, payment)) === 'declined'
    ? { is: 'declined' }
    : gateway.fetchPayment(attempt);
}

/** Settles, refunds or ends the attempt, as its payment at the gateway requires. `payment` is missing without an answer. */
async function updateAttempt(
  attempt: StoredAttempt,
  payment: GatewayPayment | undefined,
  hasEnded: boolean,
  tx: Transaction,
): Promise<void> {
  const path = attemptPath(attempt.id);
  if (payment?.is === 'paid') {
    const fields: Partial<StoredAttempt> = { payment };
    await tx.update(path, fields);
    if (await isUsable(attempt, payment, tx)) {
      await purposes[attempt.purpose.type].settle(attempt, payment, tx);
      return tx.update(path, { status: 'paid' });
    }
    await tx.enqueue('refundPayment', { id: attempt.id, failures: 0 });
    return endAttempt(attempt, 'refunding', tx);
  }
  if (attempt.status !== 'started') return;
  // Approved money that cannot be used is never captured.
  if (payment?.is === 'approved' && !(await isUsable(attempt, payment, tx)))
    return endAttempt(attempt, 'failed', tx);

  const age = tx.now.getTime() - attempt.createdAt.getTime();
  const isOver = hasEnded || attempt.hasEnded || age >= CHECKOUT_TIMEOUT_MS;
  if (isOver) await tx.update(path, { hasEnded: true });
  if (isOver && payment?.is === 'unpaid') return endAttempt(attempt, 'abandoned', tx);
  if ((isOver && payment?.is === 'declined') || age >= ATTEMPT_TIMEOUT_MS)
    return endAttempt(attempt, 'failed', tx);
}

/** Records that an attempt has brought no usable money. */
export async function endAttempt(
  attempt: StoredAttempt,
  status: AttemptStatus,
  tx: Transaction,
): Promise<void> {
  await tx.update(attemptPath(attempt.id), { status });
  if (attempt.status === 'started') await purposes[attempt.purpose.type].fail?.(attempt, tx);
}

async function isUsable(attempt: StoredAttempt, payment: ApprovedPayment, reader: Reader): Promise<boolean> {
  if (payment.currency !== attempt.currency.toUpperCase() || payment.amount < attempt.amount) return false;
  const isErased = (await reader.read(`block/${attempt.userId}`))?.deleteData;
  if (isErased || !(await reader.read(`users/${attempt.userId}`))) return false;
  return purposes[attempt.purpose.type].isUsable?.(attempt, reader) ?? true;
}
