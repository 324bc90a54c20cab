import type { z } from 'zod';
import type { ServerFunctions } from '#domain/functions';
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
export interface Callable {
  readonly name: keyof ServerFunctions;
  /** Whether the caller can call this function. Checked before the argument is parsed. */
  readonly allow: (caller: Caller) => boolean;
  /** The schema of the argument. A call that does not match it is rejected as `invalid`. */
  readonly input: z.ZodType;
  /** Validates the client's argument and runs the function. */
  run(argument: unknown, context: CallContext): Promise<unknown>;
}

interface CallableDefinition<Name extends keyof ServerFunctions, Input extends z.ZodType> {
  readonly name: Name;
  readonly allow: Callable['allow'];
  readonly input: Parameters<ServerFunctions[Name]>[0] extends DeepReadonly<z.input<Input>>
    ? Input
    : 'rejects what the app sends';
  /** Throw an ApiError to reject the call. Any other error is logged, and the client sees only a generic failure. */
  readonly run: (input: z.output<Input>, context: CallContext) => Promise<ReturnType<ServerFunctions[Name]>>;
}

/** Zod's types have only mutable arrays. */
type DeepReadonly<T> = T extends object ? { readonly [Name in keyof T]: DeepReadonly<T[Name]> } : T;

export const allowAnyone = () => true;

/** Defines one of the `ServerFunctions`. Its `run` receives the argument parsed and typed by `input`. */
export function callable<Name extends keyof ServerFunctions, Input extends z.ZodType>(
  definition: CallableDefinition<Name, Input>,
): Callable {
  const { name, allow, run } = definition;
  const input = definition.input as Input;
  return {
    name,
    allow,
    input,
    run: async (argument, context) => run(parseArgument(input, argument), context),
  };
}
