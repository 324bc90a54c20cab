import { deviceBlocked } from '#domain/cloud/protocol';
import { Refused } from '#domain/cloud/refused';
import type { SignInMode, User } from '#domain/user/user';
import { personWithPhone } from '../../identity/accounts.ts';
import { Limit, minutes } from '../../identity/limit.ts';
import { text } from '../arguments.ts';
import { anybody, callable } from '../callable.ts';

/** Guests may ask, and must not try out all numbers. Many phones can share one address. */
const limit = new Limit(20, minutes(1));

/** How the person with this number signs in, before anybody has. */
export const checkUserExistenceByPhone = callable(
  'users-checkUserExistenceByPhone',
  anybody,
  async (
    argument,
    { caller, address, backend: { store, isTrial } },
  ): Promise<{ isExist: boolean; mode?: SignInMode }> => {
    if (!isTrial && !limit.take(caller.uid || address)) throw new Refused('too-many', deviceBlocked);
    const phoneNo = text(argument, 20);
    const proven = await personWithPhone(phoneNo, store);
    if (proven && (await store.read(`users/${proven}`))) return { isExist: true, mode: 'otp' };

    // In the other records it is only what somebody typed: two who claim it leave open whose it is.
    const claims = await store.list<User>('users', { where: [['phoneNo', '==', phoneNo]], limit: 20 });
    const modes = claims.map(user => user.loginMode).filter(mode => mode !== 'otp');
    return modes.length === 1 ? { isExist: true, mode: modes[0] } : { isExist: false };
  },
);
