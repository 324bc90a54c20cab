import type { ChatSide } from './chat-message.ts';

/** A message in the thread about one order, orders/{id}/messages/{id}. */
export interface OrderMessage {
  author: ChatSide;
  msg: string;
  /** The order's customer, also on messages from staff. */
  userId: string;
  createdAt: Date;
}

export const orderMessagesPath = (orderDocId: string) => `orders/${orderDocId}/messages` as const;
