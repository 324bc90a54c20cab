import { z } from 'zod';
import type { ClientRequest } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire } from '#domain/cloud/values';
import { sanitizeJson } from '#backend/engine/store/serialization';
import { requestSchema } from './request-schema.ts';

// A malformed `do` still gets an error response, because the id is all that a response needs.
const envelopeSchema = z.looseObject({ id: z.int(), do: z.string().catch('') });

/** A message with a request id. Its other fields have not been validated yet. */
export type RequestEnvelope = z.infer<typeof envelopeSchema>;

/** Returns undefined if the message is not JSON or has no request id to respond to. */
export function parseEnvelope(message: string): RequestEnvelope | undefined {
  try {
    return envelopeSchema.parse(fromWire(JSON.parse(sanitizeJson(message))));
  } catch {
    return undefined;
  }
}

/** Returns the validated request. Throws an `invalid` ApiError that names the first invalid field. */
export function parseRequest(envelope: RequestEnvelope): Exclude<ClientRequest, { do: 'ping' }> {
  const result = requestSchema.safeParse(envelope);
  if (result.success) return result.data;
  const { path, message } = result.error.issues[0]!;
  throw new ApiError('invalid', `Invalid request field "${path.join('.')}": ${message}`);
}
