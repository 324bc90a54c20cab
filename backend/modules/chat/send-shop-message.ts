import type { LinkMessage, TextMessage } from '#domain/chat/chat-message';
import type { ChatThread } from '#domain/chat/chat-thread';
import { fieldOp } from '#domain/cloud/values';
import type { Transaction } from '#backend/engine/store/transaction';

type FromTheShop =
  Pick<TextMessage, 'type' | 'message'> | Pick<LinkMessage, 'type' | 'message' | 'btns' | 'productId'>;

/** A message of the shop itself, in the conversation of this person. Whoever has none is gone. */
export async function sendShopMessage(uid: string, content: FromTheShop, tx: Transaction): Promise<void> {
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
