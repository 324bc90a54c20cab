import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import type { Transaction } from '#backend/engine/store/transaction';
import { minutes } from '#backend/lib/rate-limiter';
import { checkAttempt } from './check-attempt.ts';
import { awaitsMoney } from './stored-attempt.ts';

/** Minutes after the start. The last check follows the three days in which a failed payment can still succeed. */
const CHECK_MINUTES = [1, 2, 5, 10, 20, 30, ...[1, 3, 12, 24, 48, 73].map(hours => hours * 60)];
/** If the last check gets no answer, it is repeated daily this often. */
const MAX_EXTRA_CHECKS = 30;

export interface PaymentCheck {
  id: string;
  /** The position in the schedule. Missing for a single check that a webhook asked for. */
  step?: number;
}

export function enqueueCheck(check: Required<PaymentCheck>, startedAt: Date, tx: Transaction): Promise<void> {
  const extraDays = check.step - CHECK_MINUTES.length + 1;
  const delay = CHECK_MINUTES[check.step] ?? CHECK_MINUTES.at(-1)! + extraDays * 24 * 60;
  return tx.enqueue('checkPayment', check, new Date(startedAt.getTime() + minutes(delay)));
}

/** Settles payments that no app reports, for example because the phone died after paying. */
export const checkPayment = defineJob('checkPayment', async ({ id, step }, backend: BackendContext) => {
  const { attempt, isUnanswered } = await checkAttempt(id, backend);
  const canBePaid = awaitsMoney(attempt) && (attempt.reference !== undefined || attempt.status === 'started');
  const steps = CHECK_MINUTES.length + (isUnanswered ? MAX_EXTRA_CHECKS : 0);
  if (step === undefined || !canBePaid || step + 1 >= steps) return;
  return tx => enqueueCheck({ id, step: step + 1 }, attempt.createdAt, tx);
});
