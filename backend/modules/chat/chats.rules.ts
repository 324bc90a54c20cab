import { isDeepStrictEqual } from 'node:util';
import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import { MAX_IMAGES_PER_MESSAGE, MAX_MESSAGE_LENGTH, type ChatMessage } from '#domain/chat/chat-message';
import type { ChatThread } from '#domain/chat/chat-thread';
import type { MediaImage } from '#domain/media/media-image';
import type { Caller } from '#backend/engine/access/caller';
import { changesAreValid, preserveFields } from '#backend/engine/access/field-rules';
import { isAmount, isDate, isText, oneOf } from '#backend/engine/access/validators';
import type { Rules } from '#backend/engine/access/rules';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';
import type { Transaction } from '#backend/engine/store/transaction';
import { canAnswerChats, canChatAs } from './chat-access.ts';
import { nextMessageTime } from './send-shop-message.ts';

const canAccessThread = (caller: Caller, owner: string | undefined) =>
  canChatAs(caller, 'user', owner) || canAnswerChats(caller);

const view = (caller: Caller, [owner]: readonly string[]) => canAccessThread(caller, owner) || undefined;

/**
 * chats/{uid}: the server creates a thread for every user and maintains its fields. Apps also write the name and the
 * number of their user, which it takes from the user record instead.
 */
export const chatsRules = {
  view,
  update: ({ uid }, change) => {
    const isValid = changesAreValid(change, { name: isText, userPhoneNo: isText });
    preserveFields(change, ['name', 'userPhoneNo']);
    return uid === change.ids[0] && isValid;
  },
} satisfies Rules<ChatThread>;

const messagesPerCustomer = new SharedRateLimiter('chatMessages', 300, minutes(60));

/** Counts a customer's message, in the chat or about an order. Each one can notify all staff. */
export async function countCustomerMessage(uid: string, tx: Transaction): Promise<void> {
  if (!(await messagesPerCustomer.tryConsume(tx, uid))) throw new ApiError('too-many', 'Too many messages');
}

export const messageTextSchema = z.string().min(1).max(MAX_MESSAGE_LENGTH);

/** The messages that clients can write. Other fields are dropped. Order notes, links and broadcasts are the server's. */
const clientMessageSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('txt'), message: messageTextSchema }),
  z.object({ type: z.literal('image'), imageCount: z.int().min(1).max(MAX_IMAGES_PER_MESSAGE) }),
]);

/** chats/{uid}/messages/{id} */
export const chatMessagesRules = {
  view,
  create: async (caller, change, tx) => {
    const [owner] = change.ids;
    const { author } = change.after;
    if (!canChatAs(caller, author, owner)) return false;
    const { data: content } = clientMessageSchema.safeParse(change.after);
    const thread = await tx.read(`chats/${owner}`);
    if (!content || !thread) return false;
    if (author === 'user') await countCustomerMessage(caller.uid, tx);
    const createdAt = nextMessageTime(thread, tx);
    change.after = { ...content, author, createdAt, isRead: false, published: content.type === 'txt' };
    return true;
  },
  // Messages cannot be edited. A client that missed the response sends its message again, and the stored one is kept.
  update: (caller, change) => {
    const { before, after, ids } = change;
    if (!canChatAs(caller, before.author, ids[0])) return false;
    const [stored, resent] = [before, after].map(message => clientMessageSchema.safeParse(message).data);
    change.after = before;
    return stored !== undefined && after.author === before.author && isDeepStrictEqual(stored, resent);
  },
} satisfies Rules<ChatMessage>;

/** media/images/chats/{id}: written together with the image message, before its uploads. */
export const chatImagesRules = {
  create: (caller, change) =>
    canAccessThread(caller, change.after.userId) &&
    changesAreValid(change, { url: oneOf(''), size: isAmount, uploadedAt: isDate, userId: isText }),
  // Sent again with its message.
  update: (caller, change) => {
    change.after = change.before;
    return canAccessThread(caller, change.before.userId);
  },
} satisfies Rules<MediaImage>;
