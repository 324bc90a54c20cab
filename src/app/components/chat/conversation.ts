import { DestroyRef, ElementRef, inject, signal } from '@angular/core';
import { MESSAGE_PAGE_SIZE, messagesPath, type ChatSide } from '#domain/chat/chat-message';
import { screenBus } from '#app/bus/screen-bus';
import type { MessageEntry } from '#app/services/chat/chat.topics';
import { MediaService } from '#app/services/media/media.service';

/** What precedes the loaded messages. 'none' is a short conversation; 'exhausted' one that was paged to its start. */
export type OlderMessages = 'none' | 'more' | 'loading' | 'failure' | 'exhausted';

/**
 * The state of a page that shows a user's chat with the shop; render it with `<app-conversation>`. It is live, and
 * counts as being read, only while the page is on screen. Create it in a field initializer.
 */
export class Conversation {
  /** Oldest first. Undefined while loading. */
  readonly messages = signal<readonly MessageEntry[] | undefined>(undefined);
  readonly older = signal<OlderMessages>('none');
  readonly userId: string;
  readonly side: ChatSide;
  readonly thread: string;

  private readonly bus = screenBus('conversation');
  private readonly media = inject(MediaService);
  private isOpen = false;

  constructor(userId: string, side: ChatSide) {
    this.userId = userId;
    this.side = side;
    this.thread = messagesPath(userId);
    const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    page.addEventListener('ionViewWillEnter', () => this.open());
    page.addEventListener('ionViewWillLeave', () => this.close());
    inject(DestroyRef).onDestroy(() => this.close());
  }

  open(): void {
    if (!this.userId) return;
    const { bus } = this;
    bus.stopListening();
    this.isOpen = true;
    this.older.set('none');
    bus.on('chat:publishMsgs', messages => {
      const hasNewStart = messages[0]?.id !== this.messages()?.[0]?.id;
      if (this.older() === 'none' || hasNewStart)
        this.older.set(messages.length < MESSAGE_PAGE_SIZE ? 'none' : 'more');
      this.messages.set(messages);
      return this.media.restoreInterrupted(this.userId, messages);
    });
    bus.on('chat:publishMoreMsgs', messages => {
      this.messages.set(messages);
      this.older.set('more');
    });
    bus.on('chat:noMoreMsgs', () => this.older.set('exhausted'));
    bus.onFailure('chat:getMoreMsgs', () => this.older.set('failure'));
    bus.publish('chat:getMsgs', this.userId, this.side);
  }

  loadOlder(): void {
    if (!this.isOpen) return;
    this.older.set('loading');
    this.bus.publish('chat:getMoreMsgs', this.userId);
  }

  sendText(message: string): void {
    this.bus.publish('chat:sendMsg', { type: 'txt', author: this.side, message }, this.userId);
  }

  sendImages(images: readonly string[]): void {
    this.bus.publish('media:addChatImage', this.userId, { author: this.side }, images);
  }

  private close(): void {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.bus.stopListening();
    this.bus.publish('chat:removeGetMsgsSubscription');
  }
}
