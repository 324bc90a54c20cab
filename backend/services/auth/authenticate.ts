import { ApiError } from '#domain/cloud/api-error';
import { accountDisabled } from '#domain/cloud/protocol';
import type { Caller } from '#backend/engine/access/caller';
import type { CallerResolver } from './caller-resolver.ts';
import type { AuthService } from './auth-service.ts';

/** Who asks over plain HTTP, with an identity token or as a guest. */
export async function authenticate(
  authorization: string | undefined,
  { identity, callers }: { identity: AuthService; callers: CallerResolver },
): Promise<Caller> {
  const caller = await callers.read(identity.uidFrom(authorization));
  if (!caller) throw new ApiError('disabled', accountDisabled);
  return caller;
}
