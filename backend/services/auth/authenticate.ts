import { ApiError } from '#domain/cloud/api-error';
import { ACCOUNT_DISABLED_MESSAGE } from '#domain/cloud/protocol';
import type { Caller } from '#backend/engine/access/caller';
import type { CallerResolver } from './caller-resolver.ts';
import type { AuthService } from './auth-service.ts';

/**
 * Resolves the caller of an HTTP request from its identity token, or as a guest. Throws if the user is blocked, or if the
 * token expired more than `graceMs` ago.
 */
export async function authenticate(
  authorization: string | undefined,
  { auth, callers }: { auth: AuthService; callers: CallerResolver },
  graceMs?: number,
): Promise<Caller> {
  const caller = await callers.read(await auth.verifyAuthorizationHeader(authorization, graceMs));
  if (!caller) throw new ApiError('disabled', ACCOUNT_DISABLED_MESSAGE);
  return caller;
}
