import { inject, Service, signal } from '@angular/core';
import type { ChatMessage } from '#domain/chat/chat-message';
import { ErrorLog } from '#app/platform/log/error-log';
import type { MessageEntry } from './chat.topics.ts';

interface OutgoingMessage extends MessageEntry {
  /** The collection that the message is written to. */
  thread: string;
  /** Stores the message. Must be idempotent, because a failed attempt may have reached the server. */
  deliver: () => Promise<unknown>;
  /** Releases what was kept for the message once it is delivered or discarded. */
  cleanUp?: () => unknown;
}

export interface PendingMessage extends OutgoingMessage {
  state: 'sending' | 'sent' | 'failed';
}

/** The fields of a message that is shown before the server has stored it. */
export const unpublishedFields = (
  createdAt: Date,
): Pick<ChatMessage, 'createdAt' | 'isRead' | 'published'> => ({
  createdAt,
  isRead: false,
  published: false,
});

/** Messages sent from this device whose stored copy has not arrived yet. A failed one stays until the user acts on it. */
@Service()
export class PendingMessages {
  private readonly errors = inject(ErrorLog);
  private readonly messages = signal<readonly PendingMessage[]>([]);

  inThread(thread: string): readonly PendingMessage[] {
    return this.messages().filter(message => message.thread === thread);
  }

  has(id: string): boolean {
    return this.messages().some(message => message.id === id);
  }

  /** Shows the message at once and delivers it. Resolves to whether it was stored. */
  send(message: OutgoingMessage): Promise<boolean> {
    this.addFailed(message);
    return this.retry(message.id);
  }

  /** Adds a message that waits for a retry, such as one whose upload was interrupted by closing the app. */
  addFailed(message: OutgoingMessage): void {
    this.messages.update(messages => [...messages, { ...message, state: 'failed' }]);
  }

  async retry(id: string): Promise<boolean> {
    const message = this.messages().find(message => message.id === id);
    if (message?.state !== 'failed') return false;
    this.setState(id, 'sending');
    const isStored = await this.errors.succeeds('chat-service:sendMsg', message.deliver);
    this.setState(id, isStored ? 'sent' : 'failed');
    if (isStored) message.cleanUp?.();
    return isStored;
  }

  discard(id: string): void {
    this.remove(message => message.id === id);
  }

  /** Drops the local copies of these stored messages. */
  settle(stored: readonly MessageEntry[]): void {
    this.remove(({ id }) => stored.some(entry => entry.id === id && entry.msgData.published));
  }

  /** Call before subscribing to a thread: the first result will include the delivered messages, or newer ones. */
  dropSent(): void {
    this.remove(({ state }) => state === 'sent');
  }

  clear(): void {
    this.messages.set([]);
  }

  private setState(id: string, state: PendingMessage['state']): void {
    this.messages.update(messages =>
      messages.map(message => (message.id === id ? { ...message, state } : message)),
    );
  }

  private remove(predicate: (message: PendingMessage) => boolean): void {
    const removed = this.messages().filter(predicate);
    if (!removed.length) return;
    this.messages.update(messages => messages.filter(message => !removed.includes(message)));
    for (const { cleanUp } of removed) cleanUp?.();
  }
}
