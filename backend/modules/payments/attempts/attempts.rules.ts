import type { PaymentAttempt } from '#domain/payment/payment-attempt';
import { isShopper } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';

/** paymentAttempts/{id}: the app watches its own attempt to learn the outcome. */
export const paymentAttemptRules = {
  view: caller => (isShopper(caller) ? caller.uid : undefined),
  scope: uid => [['userId', '==', uid]],
} satisfies Rules<PaymentAttempt, string>;
