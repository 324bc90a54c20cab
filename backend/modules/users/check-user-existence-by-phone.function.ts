import { deviceBlocked } from '#domain/cloud/protocol';
import { ApiError } from '#domain/cloud/api-error';
import type { SignInMode, User } from '#domain/user/user';
import { findUidByPhone } from '#backend/services/auth/accounts';
import { RateLimiter, minutes } from '#backend/lib/rate-limiter';
import { text } from '../arguments.ts';
import { allowAnyone, callable } from '../callable.ts';

/** Guests may ask, and must not try out all numbers. Many phones can share one address. */
const limit = new RateLimiter(20, minutes(1));

/** How the person with this number signs in, before anybody has. */
export const checkUserExistenceByPhone = callable(
  'users-checkUserExistenceByPhone',
  allowAnyone,
  async (
    argument,
    { caller, clientIp: address, backend: { store, isSandbox: isTrial } },
  ): Promise<{ isExist: boolean; mode?: SignInMode }> => {
    if (!isTrial && !limit.tryConsume(caller.uid || address)) throw new ApiError('too-many', deviceBlocked);
    const phoneNo = text(argument, 20);
    const proven = await findUidByPhone(phoneNo, store);
    if (proven && (await store.read(`users/${proven}`))) return { isExist: true, mode: 'otp' };

    // In the other records it is only what somebody typed: two who claim it leave open whose it is.
    const claims = await store.list<User>('users', { where: [['phoneNo', '==', phoneNo]], limit: 20 });
    const modes = claims.map(user => user.loginMode).filter(mode => mode !== 'otp');
    return modes.length === 1 ? { isExist: true, mode: modes[0] } : { isExist: false };
  },
);
