import type { User } from '#domain/user/user';
import { takeDevice } from '../push/push.ts';
import { after } from './trigger.ts';

/** A phone speaks to whoever signed in there last; the person before must not be heard on it any more. */
export const moveDeviceTokens = after<User>(
  'users/{uid}',
  async ({ before, after: user, ids: [uid] }, tx) => {
    const added = user?.deviceTokens?.filter(token => !before?.deviceTokens?.includes(token)) ?? [];
    for (const token of added) await takeDevice(token, tx, uid);
  },
);
