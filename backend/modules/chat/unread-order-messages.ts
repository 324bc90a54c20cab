import type { ChatSide } from '#domain/chat/chat-message';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { Transaction } from '#backend/engine/store/transaction';
import { removeMessages, sendShopMessage } from './send-shop-message.ts';

const noteId = (order: WithId<Order>, reader: ChatSide) => `order-messages-${order.id}-${reader}`;

/**
 * Counts a message about an order as unread. The first one also adds a note to the customer's chat, where both sides look
 * for messages. If the reader has seen this note but has not opened the order, the next message sends the note again.
 */
export async function countUnreadOrderMessage(
  order: WithId<Order>,
  author: ChatSide,
  tx: Transaction,
): Promise<void> {
  const reader = author === 'user' ? 'admin' : 'user';
  const count = (order.unreadMessages?.[reader] ?? 0) + 1;
  await tx.update(`orders/${order.id}`, { unreadMessages: { ...order.unreadMessages, [reader]: count } });
  const id = noteId(order, reader);
  const notePath = `chats/${order.userId}/messages/${id}` as const;
  if ((await tx.read(notePath))?.isRead) await tx.delete(notePath);
  await sendShopMessage(
    order.userId,
    { id, type: 'order', status: 'newMessage', orderId: order.orderId!, author },
    tx,
  );
}

export async function clearUnreadOrderMessages(
  order: WithId<Order>,
  reader: ChatSide,
  tx: Transaction,
): Promise<void> {
  if (!order.unreadMessages?.[reader]) return;
  await tx.update(`orders/${order.id}`, { unreadMessages: { ...order.unreadMessages, [reader]: 0 } });
  const note = await tx.read(`chats/${order.userId}/messages/${noteId(order, reader)}`);
  if (note) await removeMessages(order.userId, [note], reader, tx);
}
