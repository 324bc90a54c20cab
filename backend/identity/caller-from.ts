import { Refused } from '#domain/cloud/refused';
import { accountDisabled } from '#domain/cloud/protocol';
import type { Caller } from '../documents/caller.ts';
import type { Callers } from '../documents/callers.ts';
import type { Identity } from './identity.ts';

/** Who asks over plain HTTP, with an identity token or as a guest. */
export async function callerFrom(
  authorization: string | undefined,
  { identity, callers }: { identity: Identity; callers: Callers },
): Promise<Caller> {
  const caller = await callers.read(identity.uidFrom(authorization));
  if (!caller) throw new Refused('disabled', accountDisabled);
  return caller;
}
