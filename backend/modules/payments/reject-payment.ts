import { ApiError } from '#domain/cloud/api-error';
import type { PaymentRejection } from '#domain/payment/payment-attempt';

export function rejectPayment(reason: PaymentRejection): never {
  throw new ApiError('invalid', reason);
}
