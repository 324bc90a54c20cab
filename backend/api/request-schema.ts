import { z } from 'zod';
import type { ClientRequest, Write } from '#domain/cloud/protocol';
import { querySchema } from '#backend/engine/store/validate-query';
import { boundedArray } from '#backend/lib/bounded-array';

const MAX_WRITES = 500;

const shortString = z.string().max(500);

/** Passed through without copying; the store validates the fields when it applies the write. */
const documentData = z.custom<Record<string, unknown>>(
  data => typeof data === 'object' && data !== null,
  'Expected an object',
);

const write: z.ZodType<Write> = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal(['set', 'merge', 'update']), path: z.string(), data: documentData }),
  z.object({ kind: z.literal('delete'), path: z.string() }),
]);

const request = <Type extends ClientRequest['do'], Shape extends z.ZodRawShape>(type: Type, shape: Shape) =>
  z.object({ id: z.int(), do: z.literal(type), ...shape });

/** Every request except `ping`, which has no parameters and bypasses the request queue. */
export const requestSchema = z.discriminatedUnion('do', [
  request('resume', { session: shortString }),
  request('sendCode', { phoneNo: shortString }),
  request('signInWithCode', { verificationId: shortString, code: shortString }),
  request('signInWithProvider', {
    provider: z.enum(['google', 'facebook', 'apple']),
    credential: z.string().max(10_000),
  }),
  request('signOut', {}),
  request('forgetDevice', { deviceToken: shortString }),
  request('identityToken', {}),
  request('read', { path: z.string() }),
  request('list', { collection: z.string(), query: querySchema }),
  request('watch', { collection: z.string(), query: querySchema }),
  request('unwatch', { live: z.int() }),
  request('write', { writeId: z.string().min(1).max(100), writes: boundedArray(write, MAX_WRITES) }),
  // Each function validates its own argument.
  request('call', { name: shortString, argument: z.unknown().default(undefined) }),
]);
