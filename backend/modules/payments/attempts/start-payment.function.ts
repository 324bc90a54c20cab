import { z } from 'zod';
import { endpoints } from '#domain/cloud/protocol';
import { gatewayNames, gatewayFacts, type GatewayName } from '#domain/payment/gateways';
import { razorpayMethods, type StartedPayment } from '#domain/payment/payment-attempt';
import { isShopper } from '#backend/engine/access/caller';
import { callable } from '../../callable.ts';
import { amountSchema } from '../order/order-choices.schema.ts';
import { purposeRequestSchema } from './purposes.ts';
import { returnPath, startAttempt } from './start-attempt.ts';
import type { StoredAttempt } from './stored-attempt.ts';

/** Defines a function that starts an attempt. `describe` adds the response fields that are specific to the gateway. */
const startFunction = (
  name: (typeof gatewayFacts)[GatewayName]['startFunction'],
  describe: (attempt: StoredAttempt, page: string, returnUrl: string) => object,
) => {
  const names = gatewayNames.filter(gateway => gatewayFacts[gateway].startFunction === name);
  return callable({
    name,
    allow: isShopper,
    input: z.object({
      gateway: z.enum(names).default(names[0]!),
      purpose: purposeRequestSchema,
      amount: amountSchema,
      method: z.enum(razorpayMethods).optional(),
    }),
    run: async (request, { caller, backend }): Promise<StartedPayment> => {
      const attempt = await startAttempt(request, caller.uid, backend);
      const { id: attemptId, status } = attempt;
      if (status === 'paid') return { attemptId, isPaid: true };
      return {
        attemptId,
        isPaid: false,
        ...describe(
          attempt,
          backend.publicUrl + endpoints.pay + attemptId,
          backend.publicUrl + returnPath(attemptId),
        ),
      };
    },
  });
};

export const startPayment = startFunction('payments-startPayment', (_, page) => ({
  page,
}));

export const getCheckSumApi = startFunction('payments-getCheckSumApi', ({ checkout }, page) => ({
  page,
  ...(checkout?.gateway === 'paytm' && { checksum: checkout.checksum, mid: checkout.mid }),
}));

export const createOrderCashfree = startFunction('payments-createOrderCashfree', ({ id }, page) => ({
  payment_link: page,
  order_id: id,
}));

/** `status` means that the card frame can confirm the payment. The order is paid only after a check. */
export const payWithStripe = startFunction('payments-payWithStripe', ({ id, checkout }, _, returnUrl) => ({
  status: 'success',
  ...(checkout?.gateway === 'stripe' && { txnRes: { id, clientSecret: checkout.clientSecret, returnUrl } }),
}));
