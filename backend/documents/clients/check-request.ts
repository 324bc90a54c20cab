import type { Request, Write } from '#domain/cloud/protocol';
import { Refused } from '#domain/cloud/refused';
import { fromWire } from '#domain/cloud/values';
import { storable } from '../stored.ts';

/** Undefined for something that cannot even be answered. */
export function requestIn(text: string): Request | undefined {
  try {
    const request = fromWire(JSON.parse(storable(text))) as Request | null;
    return Number.isSafeInteger(request?.id) ? request! : undefined;
  } catch {
    return undefined;
  }
}

const kinds: Record<Request['do'], true> = {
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

export function checkKind(request: Request): void {
  if (!Object.hasOwn(kinds, request.do)) throw new Refused('invalid', 'This is not a request');
}

export function checkWrites({ writeId, writes }: Extract<Request, { do: 'write' }>): void {
  const isId = typeof writeId === 'string' && writeId.length > 0 && writeId.length <= 100;
  if (!isId || !Array.isArray(writes) || writes.length > 500 || !writes.every(isWrite))
    throw new Refused('invalid', 'These are not writes');
}

const isWrite = (write: Write | null) =>
  typeof write?.path === 'string' && ['set', 'merge', 'update', 'delete'].includes(write.kind);
