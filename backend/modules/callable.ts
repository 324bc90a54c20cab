import type { BackendContext } from '#backend/context';
import type { Caller } from '#backend/engine/access/caller';

export interface Call {
  caller: Caller;
  /** Where a guest's call comes from, for limits. */
  clientIp: string;
  backend: BackendContext;
}

/** Something that the backend does for the app. */
export interface Callable<Answer = unknown> {
  readonly name: string;
  /** Whether it does it for this caller at all. */
  allow(caller: Caller): boolean;
  /**
   * The argument may be anything. What people caused is thrown as Refused; any other error is logged, and the app
   * learns only that it failed.
   */
  run(argument: unknown, call: Call): Promise<Answer>;
}

export const allowAnyone = () => true;

/** `callable('location-getAddressFromLatLng', isSignedIn, async (point, { backend }) => …)` */
export const callable = <Answer>(
  name: string,
  may: Callable['allow'],
  run: Callable<Answer>['run'],
): Callable<Answer> => ({ name, allow: may, run });
