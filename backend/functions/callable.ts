import type { Backend } from '../backend.ts';
import type { Caller } from '../documents/caller.ts';

export interface Call {
  caller: Caller;
  /** Where a guest's call comes from, for limits. */
  address: string;
  backend: Backend;
}

/** Something that the backend does for the app. It checks its argument and its caller itself. */
export interface Callable<Answer = unknown> {
  readonly name: string;
  /** What people caused is thrown as Refused; any other error is logged, and the app learns only that it failed. */
  run(argument: unknown, call: Call): Promise<Answer>;
}

/** `callable('users-checkUserExistenceByPhone', async (phoneNo, { backend }) => …)` */
export const callable = <Answer>(name: string, run: Callable<Answer>['run']): Callable<Answer> => ({
  name,
  run,
});
