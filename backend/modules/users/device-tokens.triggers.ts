import { unassignDeviceToken } from '#backend/integrations/push/push-service';
import { onWrite } from '#backend/engine/store/trigger';

/** Removes a newly added push token from other users, so that a device only notifies the user who signed in last. */
export const moveDeviceTokens = onWrite('users/{uid}', async ({ before, after: user, ids: [uid] }, tx) => {
  const added = user?.deviceTokens?.filter(token => !before?.deviceTokens?.includes(token)) ?? [];
  for (const token of added) await unassignDeviceToken(token, tx, uid);
});
