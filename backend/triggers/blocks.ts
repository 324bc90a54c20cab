import type { BlockRequest } from '#domain/user/block-request';
import type { User } from '#domain/user/user';
import { endSessionsOf } from '../identity/sessions.ts';
import { after } from './trigger.ts';

/** The account stays shut for as long as the request exists. */
export const shutAccount = after<BlockRequest>(
  'block/{uid}',
  async ({ before, after: block, ids: [uid] }, tx) => {
    if (await tx.read(`users/${uid}`)) await tx.update(`users/${uid}`, { active: !block });
    if (block) await endSessionsOf(uid, tx);
    if (block?.deleteData && !before?.deleteData) await tx.later('forgetPerson', uid);
  },
);

/** New sign-ins are refused by the record itself; this ends what phones hold already. */
export const leavePhones = after<User>('users/{uid}', async ({ before, after: user, ids: [uid] }, tx) => {
  if (user?.active !== false || before?.active === false) return;
  await endSessionsOf(uid, tx);
  await tx.update(`users/${uid}`, { deviceTokens: [] });
});
