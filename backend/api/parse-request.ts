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

const MAX_MESSAGE_VALUES = 200_000;
const MAX_MESSAGE_DEPTH = 50;

/**
 * Whether the JSON has too many values or levels. Checked on the text, because parsing and copying millions of values
 * would block the process for seconds.
 */
function isTooComplex(json: string): boolean {
  let values = 0;
  let depth = 0;
  let isInString = false;
  for (let index = 0; index < json.length; index++) {
    const character = json[index];
    if (character === '\\') index++;
    else if (character === '"') isInString = !isInString;
    else if (isInString) continue;
    else if (character === '[' || character === '{') depth++;
    else if (character === ']' || character === '}') depth--;
    if (!isInString && (character === ',' || character === '[' || character === '{')) values++;
    if (values > MAX_MESSAGE_VALUES || depth > MAX_MESSAGE_DEPTH) return true;
  }
  return false;
}

/** Returns undefined if the message is not JSON, is too complex or has no request id to respond to. */
export function parseEnvelope(message: string): RequestEnvelope | undefined {
  if (isTooComplex(message)) return undefined;
  try {
    return envelopeSchema.parse(fromWire(JSON.parse(sanitizeJson(message))));
  } catch {
    return undefined;
  }
}

/** JSON can contain numbers such as 1e999, which become infinite, and times that are no valid date. */
const isStorable = (value: unknown): boolean =>
  typeof value === 'object' && value !== null
    ? Object.values(value instanceof Date ? [value.getTime()] : value).every(isStorable)
    : typeof value !== 'number' || Number.isFinite(value);

/** Returns the validated request. Throws an `invalid` ApiError that names the first invalid field. */
export function parseRequest(envelope: RequestEnvelope): Exclude<ClientRequest, { do: 'ping' }> {
  if (!isStorable(envelope)) throw new ApiError('invalid', 'A number or a time is too large');
  const result = requestSchema.safeParse(envelope);
  if (result.success) return result.data;
  const { path, message } = result.error.issues[0]!;
  throw new ApiError('invalid', `Invalid request field "${path.join('.')}": ${message}`);
}
