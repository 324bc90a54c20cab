import type {
  ChatMessage,
  ChatSide,
  LinkMessage,
  OrderStatusMessage,
  TextMessage,
} from '#domain/chat/chat-message';
import { readerFields, type ChatThread } from '#domain/chat/chat-thread';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import type { Transaction } from '#backend/engine/store/transaction';
import { summarizeForInbox } from './message-summary.ts';

type Content<Message> = Omit<Message, 'author' | 'createdAt' | 'isRead' | 'published'>;

export type ShopMessage = (Content<TextMessage> | Content<LinkMessage> | Content<OrderStatusMessage>) & {
  /** "admin" by default. "user" reports something that the customer did: ordering, paying or cancelling. */
  author?: ChatSide;
  /** A fixed document id makes the call idempotent. */
  id?: string;
};

/**
 * Adds a server-written message to a user's chat: a text, a link or an order note. The message's trigger updates the
 * thread's summary and counters and notifies the other side. Does nothing if the user has no thread.
 */
export async function sendShopMessage(
  uid: string,
  { id, author = 'admin', ...content }: ShopMessage,
  tx: Transaction,
): Promise<void> {
  const thread = await tx.read(`chats/${uid}`);
  if (!thread) return;
  const messages = `chats/${uid}/messages` as const;
  const createdAt = nextMessageTime(thread, tx);
  const message: ChatMessage = { ...content, author, createdAt, isRead: false, published: true };
  if (!id) await tx.add(messages, message);
  else if (!(await tx.read(`${messages}/${id}`))) await tx.set(`${messages}/${id}`, message);
}

/** The transaction's time, or just after the previous message, so that the notes of one transaction keep their order. */
export const nextMessageTime = ({ lastMessageAt, totalMsgs }: ChatThread, { now }: Transaction): Date =>
  totalMsgs && lastMessageAt >= now ? new Date(lastMessageAt.getTime() + 1) : now;

/** Deletes the notes that ask the customer to pay this order. Call it when the order is paid or set to cash. */
export async function removePaymentPrompts(uid: string, orderNumber: number, tx: Transaction): Promise<void> {
  const messages = `chats/${uid}/messages` as const;
  const prompts = await tx.list(messages, {
    where: [
      ['orderId', '==', orderNumber],
      ['status', 'in', ['Confirmed', 'PaymentRequest']],
    ],
  });
  await removeMessages(uid, prompts, 'user', tx);
}

/** Deletes messages to one side, which may not have opened the chat and would look for those that count as unread. */
export async function removeMessages(
  uid: string,
  removed: readonly WithId<ChatMessage>[],
  reader: ChatSide,
  tx: Transaction,
): Promise<void> {
  const path = `chats/${uid}` as const;
  for (const { id } of removed) await tx.delete(`${path}/messages/${id}`);
  const thread = removed.length ? await tx.read(path) : undefined;
  if (!thread) return;
  const { unread } = readerFields[reader];
  const unreadCount = thread[unread] - removed.filter(({ isRead }) => !isRead).length;
  // `lastMessageAt` stays, so that the thread keeps its place in the inbox.
  await tx.update(path, {
    [unread]: Math.max(0, unreadCount),
    lastMessage: await summarizeNewest(path, tx),
  });
}

async function summarizeNewest(thread: `chats/${string}`, tx: Transaction): Promise<string> {
  const [newest] = await tx.list(`${thread}/messages`, {
    where: [
      ['published', '==', true],
      ['type', '!=', 'broadcast'],
    ],
    ...newestFirst('createdAt'),
    limit: 1,
  });
  return (newest && (await summarizeForInbox(newest, tx))) ?? '';
}
