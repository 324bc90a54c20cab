import { inject, Service } from '@angular/core';
import type { ChatSide, TextMessage } from '#domain/chat/chat-message';
import { orderMessagesPath, type OrderMessage } from '#domain/chat/order-message';
import { oldestFirst } from '#domain/cloud/query';
import { Documents } from '#app/platform/cloud/documents';
import { Functions } from '#app/platform/cloud/functions';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import type { MessageEntry } from './chat.topics.ts';
import { OutgoingTexts } from './outgoing-texts.ts';
import { PendingMessages } from './pending-messages.ts';

const toTextMessage = ({ author, msg, createdAt }: OrderMessage): TextMessage => ({
  type: 'txt',
  author,
  message: msg,
  createdAt,
  isRead: false,
  published: true,
});

/** The thread about one order, which is separate from the customer's chat with the shop. */
@Service()
export class OrderMessages {
  private readonly documents = inject(Documents);
  private readonly functions = inject(Functions);
  private readonly pending = inject(PendingMessages);
  private readonly texts = inject(OutgoingTexts);

  /** Calls `onUpdate` with the whole thread, oldest first, after every change. */
  getOrderMessages(
    orderDocId: string,
    onUpdate: (messages: readonly MessageEntry[]) => void,
  ): LiveSubscription {
    void this.texts.restore(orderMessagesPath(orderDocId));
    return this.documents.watch(orderMessagesPath(orderDocId), oldestFirst('createdAt'), messages => {
      const entries = messages.map(message => ({ id: message.id, msgData: toTextMessage(message) }));
      onUpdate(entries);
      this.pending.settle(entries);
    });
  }

  /** Call when messages are shown to this side. A failure is ignored: they stay marked until the thread is opened again. */
  markRead(orderDocId: string, side: ChatSide): void {
    this.functions.call('chat-markOrderMessagesRead', { orderDocId, side }).catch(() => undefined);
  }

  /** Resolves to whether the message was stored. */
  addOrderMessages(orderDocId: string, message: Omit<OrderMessage, 'createdAt'>): Promise<boolean> {
    const text = { type: 'txt', author: message.author, message: message.msg } as const;
    return this.texts.send({ thread: orderMessagesPath(orderDocId), text, fields: message });
  }
}
