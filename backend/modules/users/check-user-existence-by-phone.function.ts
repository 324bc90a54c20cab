import { z } from 'zod';
import { DEVICE_BLOCKED_MESSAGE } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { SignInMode } from '#domain/user/user';
import { findSignInMethod, findUidByPhone } from '#backend/services/auth/accounts';
import { currentClient } from '#backend/lib/current-client';
import { RateLimiter, minutes } from '#backend/lib/rate-limiter';
import { allowAnyone, callable } from '../callable.ts';

/**
 * Prevents guests from enumerating phone numbers. A whole class can sign in at once behind one IP address, and strangers there
 * cannot use up the limit of a device from which somebody has signed in.
 */
const rateLimiter = new RateLimiter(100, minutes(5));

/** Returns whether a user has this phone number, and their sign-in mode. Called before sign-in. */
export const checkUserExistenceByPhone = callable({
  name: 'users-checkUserExistenceByPhone',
  allow: allowAnyone,
  input: z.string().max(20),
  run: async (
    phoneNo,
    { backend: { store, isSandbox } },
  ): Promise<{ isExist: boolean; mode?: SignInMode }> => {
    if (!isSandbox && !rateLimiter.tryConsume(currentClient()!.account))
      throw new ApiError('too-many', DEVICE_BLOCKED_MESSAGE);
    const verifiedUid = await findUidByPhone(phoneNo, store);
    if (verifiedUid && (await store.read(`users/${verifiedUid}`))) return { isExist: true, mode: 'otp' };

    // On other users the number is unverified. If several claim it, the owner is unknown.
    const claimants = await store.list('users', { where: [['phoneNo', '==', phoneNo]], limit: 20 });
    const methods = await Promise.all(claimants.map(({ id }) => findSignInMethod(id, store)));
    const modes = methods.flatMap(method => (method && method.loginMode !== 'otp' ? [method.loginMode] : []));
    return modes.length === 1 ? { isExist: true, mode: modes[0] } : { isExist: false };
  },
});
