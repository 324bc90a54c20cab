import { ApiError } from '#domain/cloud/api-error';
import { orderRejections, type OrderRejection } from '#domain/order/order-rejection';
import type { PaymentRejection } from '#domain/payment/payment-attempt';

/** Returns why the server rejected an order, or undefined for any other error. */
export const findRejection = (error: unknown): OrderRejection | undefined =>
  error instanceof ApiError ? orderRejections.find(reason => reason === error.message) : undefined;

export const isRejectedAs = (reason: PaymentRejection, error: unknown): boolean =>
  error instanceof ApiError && error.message === reason;

const itemRejections: readonly OrderRejection[] = ['order-changed', 'not-enough-left', 'amount-not-accepted'];

/** Whether the customer has to review the items and their prices before trying again. */
export const concernsItems = (rejection: OrderRejection): boolean => itemRejections.includes(rejection);
