import { change } from '#domain/cloud/values';
import type { User } from '#domain/user/user';
import { after } from './trigger.ts';

/** A phone speaks to whoever signed in there last; the person before must not be heard on it any more. */
export const moveDeviceTokens = after<User>(
  'users/{uid}',
  async ({ before, after: user, ids: [uid] }, tx) => {
    const added = user?.deviceTokens?.filter(token => !before?.deviceTokens?.includes(token)) ?? [];
    for (const token of added) {
      const owners = await tx.list('users', { where: [['deviceTokens', 'has', token]] });
      for (const { id } of owners)
        if (id !== uid) await tx.update(`users/${id}`, { deviceTokens: change.without(token) });
    }
  },
);
