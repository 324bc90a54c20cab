import type { Transaction } from './transaction.ts';

/** Slow work that runs in the background after a transaction commits: `tx.enqueue('invoice', orderId)`. */
export interface Job<Backend> {
  readonly name: string;
  work(argument: unknown, backend: Backend): Promise<Effects | void>;
}

/** Writes applied exactly once, in the transaction that completes the job. */
type Effects = (tx: Transaction) => Promise<void>;

/** The handler runs outside any transaction and is retried after a failure or crash. Only its effects apply once. */
export const defineJob = <Argument, Backend>(
  name: string,
  work: (argument: Argument, backend: Backend) => Promise<Effects | void>,
): Job<Backend> => ({ name, work: work as Job<Backend>['work'] });
