import { ApiError } from '#domain/cloud/api-error';
import type { OrderRejection } from '#domain/order/order-rejection';

export function rejectOrder(reason: OrderRejection): never {
  throw new ApiError('invalid', reason);
}
