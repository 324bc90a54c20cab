import { z } from 'zod';
import { newestFirst } from '#domain/cloud/query';
import type { SubscriptionPurpose } from '#domain/payment/payment-attempt';
import type { PurposeHandler } from '../payments/attempts/purpose-handler.ts';
import { rejectPayment } from '../payments/reject-payment.ts';
import { priceSubscription, requestIdSchema, subscriptionRequestSchema } from './direct-checkout.ts';
import { directSubscriptionId, startSubscription } from './start-subscription.ts';

export const subscriptionPurposeSchema = z.object({
  type: z.literal('subscription'),
  requestId: requestIdSchema,
  plan: subscriptionRequestSchema,
});

/**
 * Pays a subscription without an order. It is stored only when the money has arrived, on the terms of the start. A
 * checkout that is paid twice starts one subscription, and the second payment is refunded.
 */
export const subscriptionPurpose: PurposeHandler<
  z.output<typeof subscriptionPurposeSchema>,
  SubscriptionPurpose
> = {
  async findPreviousAttempt({ requestId }, uid, reader) {
    const attempts = await reader.list('paymentAttempts', {
      where: [
        ['userId', '==', uid],
        ['purpose.requestId', '==', requestId],
      ],
      ...newestFirst('createdAt'),
    });
    return (attempts.find(({ status }) => status === 'paid') ?? attempts[0])?.id;
  },

  async prepare({ requestId, plan }, { userId, gateway }, tx) {
    if (gateway !== 'razorpay' && gateway !== 'paytm') rejectPayment('mode-not-offered');
    if (await tx.read(`subscriptions/${directSubscriptionId(userId, requestId)}`))
      rejectPayment('not-payable');
    const subscription = await priceSubscription(plan, userId, tx);
    return { amount: subscription.amountPayable, purpose: { type: 'subscription', requestId, subscription } };
  },

  isUsable: async ({ userId, purpose: { requestId } }, reader) =>
    !(await reader.read(`subscriptions/${directSubscriptionId(userId, requestId)}`)),

  async settle({ id: attemptId, userId, gateway, reference, purpose }, { paymentId }, tx) {
    const { requestId, subscription } = purpose;
    const details = { attemptId, reference, paymentId, amount: subscription.amountPayable };
    const payment = { completed: true, mode: gateway, details, status: 'completed' } as const;
    await startSubscription(directSubscriptionId(userId, requestId), { ...subscription, payment }, tx);
  },
};
