import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { isThreadId } from '#domain/chat/chat-thread';
import { ApiError } from '#domain/cloud/api-error';
import { isSignedIn } from '#backend/engine/access/caller';
import type { DocumentStore } from '#backend/engine/store/store';
import { logger } from '#backend/lib/logger';
import { callable } from '../callable.ts';
import { canChatAs } from './chat-access.ts';
import { savePresence } from './presence.ts';

const viewerIds = new WeakMap<AbortSignal, string>();

/** Reports the conversation that this connection has on screen, or null for none. Opening one marks it as read. */
export const setChatPresence = callable({
  name: 'chat-setPresence',
  allow: isSignedIn,
  input: z.object({ userId: z.string().refine(isThreadId), side: z.enum(['user', 'admin']) }).nullable(),
  run: async (presence, { caller, connectionSignal, backend: { store } }) => {
    if (presence && !canChatAs(caller, presence.side, presence.userId))
      throw new ApiError('denied', 'Access to this chat is denied');
    const viewerId = viewerIds.get(connectionSignal) ?? registerViewer(connectionSignal, store);
    await store.transaction(tx => savePresence(viewerId, connectionSignal.aborted ? null : presence, tx));
  },
});

/** Assigns an id to the connection and removes its presence when it ends. */
function registerViewer(connectionSignal: AbortSignal, store: DocumentStore): string {
  const viewerId = randomUUID();
  viewerIds.set(connectionSignal, viewerId);
  connectionSignal.addEventListener('abort', () => {
    store
      .transaction(tx => savePresence(viewerId, null, tx))
      .catch((error: unknown) => logger.error('Removing a chat presence failed:', error));
  });
  return viewerId;
}
