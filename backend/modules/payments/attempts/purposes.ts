import { z } from 'zod';
import type { PaymentPurpose, PurposeRequest } from '#domain/payment/payment-attempt';
import { subscriptionPurpose, subscriptionPurposeSchema } from '../../subscriptions/subscription.purpose.ts';
import { orderPurpose, orderRequestSchema } from '../order/order.purpose.ts';
import { topUpPurpose, topUpRequestSchema } from '../top-up.purpose.ts';
import type { PurposeHandler } from './purpose-handler.ts';

/** Everything that can be paid for through a gateway. */
export const purposes: Record<PaymentPurpose['type'], PurposeHandler<PurposeRequest, PaymentPurpose>> = {
  order: orderPurpose,
  subscription: subscriptionPurpose,
  topUp: topUpPurpose,
};

export const purposeRequestSchema = z.discriminatedUnion('type', [
  orderRequestSchema,
  subscriptionPurposeSchema,
  topUpRequestSchema,
]);
