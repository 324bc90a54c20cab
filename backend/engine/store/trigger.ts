import type { Change } from './change.ts';
import { pathPattern } from './path.ts';
import type { Transaction, Trigger } from './transaction.ts';

/**
 * Defines a trigger: `onWrite<Order>('orders/{id}', async ({ before, after, ids: [id] }, tx) => …)`. The handler's own
 * writes run triggers too.
 */
export const onWrite = <T>(
  pattern: string,
  handler: (change: Change<T>, tx: Transaction) => Promise<void>,
): Trigger => ({
  match: pathPattern(pattern),
  run: handler as Trigger['run'],
});
