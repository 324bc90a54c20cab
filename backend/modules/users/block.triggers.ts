import { revokeSessions } from '#backend/services/auth/sessions';
import { onWrite } from '#backend/engine/store/trigger';

/** Deactivates an account while its block document exists, and erases the user's data if requested. */
export const applyBlock = onWrite('block/{uid}', async ({ before, after: block, ids: [uid] }, tx) => {
  if (await tx.read(`users/${uid}`)) await tx.update(`users/${uid}`, { active: !block });
  if (block) await revokeSessions(uid, tx);
  if (block?.deleteData && !before?.deleteData) await tx.enqueue('eraseUser', uid);
});

/** Revokes the sessions and push tokens of a deactivated user. Sign-in checks `active` separately. */
export const signOutDeactivatedUser = onWrite(
  'users/{uid}',
  async ({ before, after: user, ids: [uid] }, tx) => {
    if (user?.active !== false || before?.active === false) return;
    await revokeSessions(uid, tx);
    await tx.update(`users/${uid}`, { deviceTokens: [] });
  },
);
