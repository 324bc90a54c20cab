import type { Change } from './change.ts';
import { pathPattern } from './path.ts';
import type { Transaction, Trigger } from './transaction.ts';

/** `after<Order>('orders/{id}', async ({ before, after, ids: [id] }, tx) => …)`; its own writes have followers too. */
export const onWrite = <T>(
  pattern: string,
  follow: (change: Change<T>, tx: Transaction) => Promise<void>,
): Trigger => ({
  match: pathPattern(pattern),
  run: follow as Trigger['run'],
});
