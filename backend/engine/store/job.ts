import type { Transaction } from './transaction.ts';

/** Slow work that a transaction leaves to be done after it: `tx.later('invoice', orderId)`. */
export interface Job<Backend> {
  readonly name: string;
  work(argument: unknown, backend: Backend): Promise<Effects | void>;
}

/** Happen once, in the transaction that takes the job off the list. */
type Effects = (tx: Transaction) => Promise<void>;

/** The work runs outside any transaction, and again after a failure or a crash: only what it returns happens once. */
export const defineJob = <Argument, Backend>(
  name: string,
  work: (argument: Argument, backend: Backend) => Promise<Effects | void>,
): Job<Backend> => ({ name, work: work as Job<Backend>['work'] });
