import type { z } from 'zod';
import type { BackendContext } from '#backend/context';
import type { Caller } from '#backend/engine/access/caller';
import { parseArgument } from './arguments.ts';

export interface CallContext {
  caller: Caller;
  /** The rate-limit key for guests, who have no user id. */
  clientIp: string;
  /** Aborts when the caller signs out or disconnects. */
  connectionSignal: AbortSignal;
  backend: BackendContext;
}

/** A server function that clients call by name. Register it in registry/functions.ts. */
export interface Callable<Result = unknown> {
  readonly name: string;
  /** Whether the caller can call this function. Checked before the argument is parsed. */
  readonly allow: (caller: Caller) => boolean;
  /** The schema of the argument. A call that does not match it is rejected as `invalid`. */
  readonly input: z.ZodType;
  /** Validates the client's argument and runs the function. */
  run(argument: unknown, context: CallContext): Promise<Result>;
}

interface CallableDefinition<Input extends z.ZodType, Result> extends Pick<Callable, 'name' | 'allow'> {
  readonly input: Input;
  /** Throw an ApiError to reject the call. Any other error is logged, and the client sees only a generic failure. */
  readonly run: (input: z.output<Input>, context: CallContext) => Promise<Result>;
}

export const allowAnyone = () => true;

/** Defines a callable function whose `run` receives the argument parsed and typed by `input`. */
export function callable<Input extends z.ZodType, Result>(
  definition: CallableDefinition<Input, Result>,
): Callable<Result> {
  const { name, allow, input, run } = definition;
  return {
    name,
    allow,
    input,
    run: async (argument, context) => run(parseArgument(input, argument), context),
  };
}
