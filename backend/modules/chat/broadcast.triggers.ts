import { setTimeout as sleep } from 'node:timers/promises';
import type { BroadcastMessage } from '#domain/chat/chat-message';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import { onWrite } from '#backend/engine/store/trigger';
import { enqueuePush } from './push-to-users.job.ts';

/** Small batches with a pause between them, because shoppers' writes wait while a batch holds the write lock. */
const BATCH_SIZE = 25;
const BATCH_PAUSE_MS = 40;

export interface BroadcastBatch {
  broadcastId: string;
  /** The last user of the previous batch. */
  afterUid: string;
}

export const startBroadcast = onWrite('broadcast/{id}', async ({ before, ids: [id] }, tx) => {
  if (!before) await tx.enqueue('deliverBroadcast', { broadcastId: id!, afterUid: '' });
});

/**
 * Copies a broadcast into the chats of one batch of users. The copies, their push job and the job for the next batch
 * commit together, so after a crash the delivery continues without skipping or repeating anyone.
 */
export const deliverBroadcast = defineJob(
  'deliverBroadcast',
  async ({ broadcastId, afterUid }, { store }: BackendContext) => {
    await sleep(BATCH_PAUSE_MS);
    const broadcast = await store.read(`broadcast/${broadcastId}`);
    if (!broadcast) return;
    const users = await store.list('users', { where: [['$id', '>', afterUid]], limit: BATCH_SIZE });
    const recipients = users.filter(({ active }) => active !== false);
    const { type, author, title, message, images, createdAt } = broadcast;
    const copy: BroadcastMessage = {
      type,
      author,
      title,
      message,
      images,
      createdAt,
      isRead: false,
      published: true,
    };
    const copyPath = (uid: string) => `chats/${uid}/messages/${broadcastId}` as const;

    return async tx => {
      await tx.prefetch(recipients.flatMap(({ id }) => [`chats/${id}`, copyPath(id)]));
      const toNotify: string[] = [];
      for (const { id, deviceTokens } of recipients) {
        const thread = await tx.read(`chats/${id}`);
        if (!thread) continue;
        await tx.set(copyPath(id), copy);
        if (deviceTokens?.length && !thread.userActive) toNotify.push(id);
      }
      await enqueuePush(toNotify, { title, body: message ?? '', link: { type: 'adminMsg' } }, tx);
      if (users.length === BATCH_SIZE)
        await tx.enqueue('deliverBroadcast', { broadcastId, afterUid: users.at(-1)!.id });
    };
  },
);
