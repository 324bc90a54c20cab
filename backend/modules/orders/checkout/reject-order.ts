import { ApiError } from '#domain/cloud/api-error';
import type { OrderIssue } from '#domain/order/order-issue';
import type { OrderRejection } from '#domain/order/order-rejection';

/** Rejects the order if it has an issue. The app checks the amount limits itself, so it then has outdated settings. */
export function rejectIssue(issue: OrderIssue | undefined): void {
  if (issue) rejectOrder('limit' in issue ? 'amount-not-accepted' : issue.reason);
}

export function rejectOrder(reason: OrderRejection): never {
  throw new ApiError('invalid', reason);
}
