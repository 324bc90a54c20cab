import type { ClientRequest, Write } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import { fromWire } from '#domain/cloud/values';
import { sanitizeJson } from '#backend/engine/store/serialization';

/** Undefined for something that cannot even be answered. */
export function parseRequest(text: string): ClientRequest | undefined {
  try {
    const request = fromWire(JSON.parse(sanitizeJson(text))) as ClientRequest | null;
    return Number.isSafeInteger(request?.id) ? request! : undefined;
  } catch {
    return undefined;
  }
}

const kinds: Record<ClientRequest['do'], true> = {
  ping: true,
  resume: true,
  sendCode: true,
  signInWithCode: true,
  signInWithProvider: true,
  signOut: true,
  forgetDevice: true,
  identityToken: true,
  read: true,
  list: true,
  watch: true,
  unwatch: true,
  write: true,
  call: true,
};

export function validateRequestType(request: ClientRequest): void {
  if (!Object.hasOwn(kinds, request.do)) throw new ApiError('invalid', 'This is not a request');
}

export function validateWrites({ writeId, writes }: Extract<ClientRequest, { do: 'write' }>): void {
  const isId = typeof writeId === 'string' && writeId.length > 0 && writeId.length <= 100;
  if (!isId || !Array.isArray(writes) || writes.length > 500 || !writes.every(isWrite))
    throw new ApiError('invalid', 'These are not writes');
}

const isWrite = (write: Write | null) =>
  typeof write?.path === 'string' && ['set', 'merge', 'update', 'delete'].includes(write.kind);
