import type { Transaction } from './transaction.ts';

/** The argument of every job by the job's name. The job queue knows no job: `backend/jobs.ts` adds them. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface Jobs {}

/** Slow work that runs in the background after a transaction commits: `tx.enqueue('invoice', orderId)`. */
export interface Job<Backend, Name extends string = string> {
  readonly name: Name;
  work(argument: unknown, backend: Backend): Promise<Effects | void>;
}

/** Writes applied exactly once, in the transaction that completes the job. */
type Effects = (tx: Transaction) => Promise<void>;

/** The handler runs outside any transaction and is retried after a failure or crash. Only its effects apply once. */
export const defineJob = <Name extends keyof Jobs, Backend>(
  name: Name,
  work: (argument: Jobs[Name], backend: Backend) => Promise<Effects | void>,
): Job<Backend, Name> => ({ name, work: work as Job<Backend>['work'] });
