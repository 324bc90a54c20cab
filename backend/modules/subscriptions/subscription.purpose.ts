import { z } from 'zod';
import type { SubscriptionPurpose } from '#domain/payment/payment-attempt';
import type { PurposeHandler } from '../payments/attempts/purpose-handler.ts';
import { rejectPayment } from '../payments/reject-payment.ts';
import { priceSubscription, subscriptionRequestSchema } from './direct-checkout.ts';
import { startSubscription } from './start-subscription.ts';

export const subscriptionPurposeSchema = z.object({
  type: z.literal('subscription'),
  plan: subscriptionRequestSchema,
});

/** Pays a subscription without an order. It is stored only when the money has arrived, on the terms of the start. */
export const subscriptionPurpose: PurposeHandler<
  z.output<typeof subscriptionPurposeSchema>,
  SubscriptionPurpose
> = {
  async prepare({ plan }, { userId, gateway }, tx) {
    if (gateway !== 'razorpay' && gateway !== 'paytm') rejectPayment('mode-not-offered');
    const subscription = await priceSubscription(plan, userId, tx);
    return { amount: subscription.amountPayable, purpose: { type: 'subscription', subscription } };
  },

  async settle({ id: attemptId, gateway, reference, purpose: { subscription } }, { paymentId }, tx) {
    const details = { attemptId, reference, paymentId, amount: subscription.amountPayable };
    const payment = { completed: true, mode: gateway, details, status: 'completed' } as const;
    await startSubscription(attemptId, { ...subscription, payment }, tx);
  },
};
