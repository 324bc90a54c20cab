import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { fromMinorUnits } from '#domain/payment/minor-units';
import type { PaymentResult } from '#domain/payment/payment-attempt';
import { isShopper } from '#backend/engine/access/caller';
import { minutes, RateLimiter } from '#backend/lib/rate-limiter';
import { callable, type CallContext } from '../../callable.ts';
import { checkAttempt } from './check-attempt.ts';
import { ATTEMPT_ID_PATTERN, readAttempt, type StoredAttempt } from './stored-attempt.ts';

const attemptIdSchema = z.string().regex(new RegExp(`^${ATTEMPT_ID_PATTERN}$`));
const endedSchema = z.boolean().default(false);

/** Each check calls the gateway, which limits the shop's request rate. Counted per attempt. */
export const checkLimiter = new RateLimiter(30, minutes(1));

async function checkOwnAttempt(id: string, hasEnded: boolean, { caller, backend }: CallContext) {
  const attempt = await readAttempt(id, backend.store);
  if (attempt?.userId !== caller.uid) throw new ApiError('not-found', 'Payment not found');
  return checkLimiter.tryConsume(id) ? (await checkAttempt(id, backend, { hasEnded })).attempt : attempt;
}

const toResult = ({ status }: StoredAttempt): PaymentResult => ({
  status: status === 'paid' ? 'success' : status === 'started' ? 'pending' : 'failed',
});

/** Defines a function that has the caller's attempt checked. `ended`: the customer has left the checkout. */
const checkFunction = (
  name:
    | 'payments-saveOrderPaymentDetails'
    | 'payments-ac_saveOrderPaymentDetails'
    | 'wallet-addMoneyToWalletByUser',
) =>
  callable({
    name,
    allow: isShopper,
    input: z.object({ attemptId: attemptIdSchema, ended: endedSchema }),
    run: async ({ attemptId, ended }, context) => toResult(await checkOwnAttempt(attemptId, ended, context)),
  });

export const saveOrderPaymentDetails = checkFunction('payments-saveOrderPaymentDetails');
export const ac_saveOrderPaymentDetails = checkFunction('payments-ac_saveOrderPaymentDetails');
export const addMoneyToWalletByUser = checkFunction('wallet-addMoneyToWalletByUser');

export const getOrderDetailsCashfree = callable({
  name: 'payments-getOrderDetailsCashfree',
  allow: isShopper,
  input: z.object({ cashfreeOrderId: attemptIdSchema, ended: endedSchema }),
  run: async ({ cashfreeOrderId, ended }, context) => {
    const attempt = await checkOwnAttempt(cashfreeOrderId, ended, context);
    const { status } = toResult(attempt);
    return {
      status,
      order_status: { success: 'PAID', pending: 'ACTIVE', failed: 'TERMINATED' }[status],
      order_id: attempt.id,
      cf_order_id: attempt.reference,
      created_at: attempt.createdAt.toISOString(),
      order_amount: fromMinorUnits(attempt.amount, attempt.currency),
    };
  },
});
