import type { LinkMessage, TextMessage } from '#domain/chat/chat-message';
import type { ChatThread } from '#domain/chat/chat-thread';
import { fieldOp } from '#domain/cloud/values';
import type { Transaction } from '#backend/engine/store/transaction';

type ShopMessageContent =
  Pick<TextMessage, 'type' | 'message'> | Pick<LinkMessage, 'type' | 'message' | 'btns' | 'productId'>;

/** Adds a message from the shop to a user's chat thread. Does nothing without a thread: the user no longer exists. */
export async function sendShopMessage(
  uid: string,
  content: ShopMessageContent,
  tx: Transaction,
): Promise<void> {
  const thread = await tx.read<ChatThread>(`chats/${uid}`);
  if (!thread) return;
  await tx.add(`chats/${uid}/messages`, {
    ...content,
    author: 'admin',
    createdAt: tx.now,
    isRead: thread.userActive,
    published: true,
  });
  await tx.update(`chats/${uid}`, {
    lastMessage: content.message,
    lastMessageAt: tx.now,
    totalMsgs: fieldOp.increment(1),
    unreadAdminMsgs: fieldOp.increment(thread.userActive ? 0 : 1),
  });
}
