import { inject, Service } from '@angular/core';
import { MESSAGE_PAGE_SIZE, messagesPath, type ChatMessage, type ChatSide } from '#domain/chat/chat-message';
import { newestFirst } from '#domain/cloud/query';
import type { WithId } from '#domain/cloud/values';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import type { MessageEntry, NewTextMessage } from './chat.topics.ts';
import { OutgoingTexts } from './outgoing-texts.ts';
import { PendingMessages } from './pending-messages.ts';
import { PresenceReporter } from './presence-reporter.ts';

const newestPage = { ...newestFirst('createdAt'), limit: MESSAGE_PAGE_SIZE };

const toEntries = (page: readonly WithId<ChatMessage>[]): MessageEntry[] =>
  page.map(msgData => ({ id: msgData.id, msgData })).reverse();

/** A user's conversation with the shop: sending texts, the open conversation, and the unread count. */
@Service()
export class ChatService {
  private readonly bus = serviceBus('chat-service');
  private readonly documents = inject(Documents);
  private readonly pending = inject(PendingMessages);
  private readonly presence = inject(PresenceReporter);
  private readonly texts = inject(OutgoingTexts);

  /** The loaded messages of the open conversation, oldest first. Only the newest page is live. */
  private messages: readonly MessageEntry[] = [];
  private messagesSubscription: LiveSubscription | undefined;
  private unreadSubscription: LiveSubscription | undefined;

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('chat:sendMsg', (message, uid) => this.sendMsg(message, uid));
    bus.on('chat:getMsgs', (uid, role) => this.getMsgs(uid, role));
    bus.on('chat:getMoreMsgs', uid => this.getMoreMsgs(uid));
    bus.on('chat:removeGetMsgsSubscription', () => this.closeConversation());
    bus.on('chat:getUnreadMsgOfAdmin', uid => this.getUnreadMsgOfAdmin(uid));
    bus.on('auth:signedOut', () => {
      this.closeConversation();
      this.unreadSubscription?.stop();
      this.pending.clear();
    });
  }

  /** Resolves to whether the message was stored. */
  sendMsg(message: NewTextMessage, uid: string): Promise<boolean> {
    return this.texts.send({ thread: messagesPath(uid), text: message, fields: message });
  }

  private getMsgs(uid: string, side: ChatSide): Promise<void> {
    this.messagesSubscription?.stop();
    this.messages = [];
    this.pending.dropSent();
    void this.texts.restore(messagesPath(uid));
    this.presence.enter({ userId: uid, side });
    const subscription = this.documents.watchWithFirstResult(messagesPath(uid), newestPage, page => {
      const newest = toEntries(page);
      // Older messages stay, unless so many arrived at once that there may be a gap between the two.
      const overlapStart = this.messages.findIndex(({ id }) => id === newest[0]?.id);
      this.messages = [...this.messages.slice(0, Math.max(0, overlapStart)), ...newest];
      this.bus.publish('chat:publishMsgs', this.messages);
      this.pending.settle(newest);
    });
    this.messagesSubscription = subscription;
    return subscription.firstResult;
  }

  private async getMoreMsgs(uid: string): Promise<void> {
    const { messagesSubscription } = this;
    const oldest = this.messages.at(0);
    if (!oldest) return this.bus.publish('chat:noMoreMsgs');
    const after = [oldest.msgData.createdAt, oldest.id] as const;
    const page = await this.documents.list(messagesPath(uid), { ...newestPage, after });
    if (messagesSubscription !== this.messagesSubscription) return;
    if (!page.length) return this.bus.publish('chat:noMoreMsgs');
    // A live update may have replaced the list meanwhile, and then the page no longer fits in front of it.
    if (this.messages[0]?.id === oldest.id) this.messages = [...toEntries(page), ...this.messages];
    this.bus.publish('chat:publishMoreMsgs', this.messages);
  }

  private closeConversation(): void {
    this.messagesSubscription?.stop();
    this.messagesSubscription = undefined;
    this.messages = [];
    this.presence.leave();
  }

  private getUnreadMsgOfAdmin(uid: string): void {
    if (!uid) return;
    this.unreadSubscription?.stop();
    this.unreadSubscription = this.documents.watchOne(`chats/${uid}`, thread =>
      this.bus.publish('chat:publishUnreadMsgOfAdmin', thread?.unreadAdminMsgs),
    );
  }
}
