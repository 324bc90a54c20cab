import type { User } from '#domain/user/user';
import { unassignDeviceToken } from '#backend/integrations/push/push-service';
import { onWrite } from '#backend/engine/store/trigger';

/** A phone speaks to whoever signed in there last; the person before must not be heard on it any more. */
export const moveDeviceTokens = onWrite<User>(
  'users/{uid}',
  async ({ before, after: user, ids: [uid] }, tx) => {
    const added = user?.deviceTokens?.filter(token => !before?.deviceTokens?.includes(token)) ?? [];
    for (const token of added) await unassignDeviceToken(token, tx, uid);
  },
);
