import { PRESENCE_RENEWAL_MS, readerFields, type ChatPresence } from '#domain/chat/chat-thread';
import { newestFirst } from '#domain/cloud/query';
import { defineJob } from '#backend/engine/store/job';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';

const LEASE_MS = 2.5 * PRESENCE_RENEWAL_MS;
/**
 * The most messages that are marked as read when a conversation is opened. Marking thousands would block all other writes. The
 * rest follows when it is opened for newer ones.
 */
const MAX_MARKED_MESSAGES = 100;

/**
 * chatViewers/{id}: the conversation that one connection has open. It is deleted when the connection ends; the lease
 * covers a server that crashed before it could do so.
 */
export interface ChatViewer extends ChatPresence {
  openedAt: Date;
  expiresAt: Date;
}

/** Records or renews what a connection has open. Null means that it has no conversation open. */
export async function savePresence(
  viewerId: string,
  presence: ChatPresence | null,
  tx: Transaction,
): Promise<void> {
  const path = `chatViewers/${viewerId}` as const;
  if (!presence) return tx.delete(path);
  const expiresAt = new Date(tx.now.getTime() + LEASE_MS);
  const openedAt = (await tx.read(path))?.openedAt;
  if (!openedAt) await tx.enqueue('expireChatPresence', { viewerId, openedAt: tx.now }, expiresAt);
  await tx.set(path, { ...presence, openedAt: openedAt ?? tx.now, expiresAt } satisfies ChatViewer);
}

export interface ViewerOpening {
  viewerId: string;
  openedAt: Date;
}

/** One job watches a viewer from its opening to its end. A viewer that was closed and reopened has a new one. */
export const expireChatPresence = defineJob('expireChatPresence', async opening => async tx => {
  const { viewerId, openedAt } = opening;
  const viewer = await tx.read(`chatViewers/${viewerId}`);
  if (viewer?.openedAt.getTime() !== openedAt.getTime()) return;
  if (viewer.expiresAt > tx.now) await tx.enqueue('expireChatPresence', opening, viewer.expiresAt);
  else await savePresence(viewerId, null, tx);
});

/** Keeps a thread's active flag true for as long as any connection of that side has the thread open. */
export const syncActiveFlags = onWrite('chatViewers/{id}', async ({ before, after }, tx) => {
  if (before?.userId === after?.userId && before?.side === after?.side) return;
  if (before) await handleLeave(before, tx);
  if (after) await handleEnter(after, tx);
});

async function handleEnter({ userId, side }: ChatPresence, tx: Transaction): Promise<void> {
  const path = `chats/${userId}` as const;
  const thread = await tx.read(path);
  if (!thread) return;
  const { active, unread } = readerFields[side];
  await tx.update(path, { [active]: true, [unread]: 0 });
  if (!thread[unread]) return;
  const seen = await tx.list(`${path}/messages`, {
    where: [
      ['published', '==', true],
      ['author', '!=', side],
      ['isRead', '!=', true],
    ],
    ...newestFirst('createdAt'),
    limit: MAX_MARKED_MESSAGES,
  });
  for (const { id } of seen) await tx.update(`${path}/messages/${id}`, { isRead: true });
}

async function handleLeave({ userId, side }: ChatPresence, tx: Transaction): Promise<void> {
  const viewers = await tx.list('chatViewers', { where: [['userId', '==', userId]] });
  if (viewers.some(viewer => viewer.side === side) || !(await tx.read(`chats/${userId}`))) return;
  await tx.update(`chats/${userId}`, { [readerFields[side].active]: false });
}
