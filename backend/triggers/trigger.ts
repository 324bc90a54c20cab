import type { Change } from '../documents/change.ts';
import { pathPattern } from '../documents/path.ts';
import type { Transaction } from '../documents/transaction.ts';

/** What follows a write, in the same transaction: it is kept with the write, or refuses it by throwing. */
export interface Trigger {
  idsIn(path: string): readonly string[] | undefined;
  follow(change: Change<unknown>, tx: Transaction): Promise<void>;
}

/** `after<Order>('orders/{id}', async ({ before, after, ids: [id] }, tx) => …)`; its own writes have followers too. */
export const after = <T>(
  pattern: string,
  follow: (change: Change<T>, tx: Transaction) => Promise<void>,
): Trigger => ({
  idsIn: pathPattern(pattern),
  follow: follow as Trigger['follow'],
});
