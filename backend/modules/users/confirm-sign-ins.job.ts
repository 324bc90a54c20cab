import { isDeepStrictEqual } from 'node:util';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import type { DocumentStore } from '#backend/engine/store/store';
import { parseSignInMethod } from '#backend/services/auth/accounts';
import { describeSignIn } from './confirm-sign-in.ts';

/** Small, because each user takes several writes, for which others wait. */
const BATCH_SIZE = 20;
const MARKER = 'upgrades/confirmSignIns';

/**
 * Corrects the users whose app has stored another sign-in method or phone number than their own, which earlier releases
 * accepted. Each job handles one batch, in the order of the sign-in methods' ids.
 */
export const confirmSignIns = defineJob('confirmSignIns', async (afterId, { store }: BackendContext) => {
  const methods = await store.list('signInWays', { where: [['$id', '>', afterId]], limit: BATCH_SIZE });
  return async tx => {
    await tx.prefetch(methods.flatMap(({ uid }) => [`users/${uid}`, `chats/${uid}`, `block/${uid}`]));
    for (const { id, uid } of methods) {
      const user = await tx.read(`users/${uid}`);
      // Staff prepare a record before the first sign-in, which then completes it.
      if (!user?.setFromUI) continue;
      // The record of an erased customer stays, without the data.
      if ((await tx.read(`block/${uid}`))?.deleteData) continue;
      const confirmed = { ...user, ...describeSignIn(parseSignInMethod(id)) };
      if (!isDeepStrictEqual(user, confirmed)) await tx.set(`users/${uid}`, confirmed);
    }
    if (methods.length === BATCH_SIZE) await tx.enqueue('confirmSignIns', methods.at(-1)!.id);
  };
});

/** Starts the jobs at the first start of this release. */
export const enqueueSignInConfirmation = (store: DocumentStore): Promise<void> =>
  store.transaction(async tx => {
    if (await tx.read(MARKER)) return;
    await tx.set(MARKER, { startedAt: tx.now });
    await tx.enqueue('confirmSignIns', '');
  });
