import { inject, Service } from '@angular/core';
import { newestFirst } from '#domain/cloud/query';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import type { LiveSubscription } from '#app/platform/cloud/live-queries';
import { ConfigService } from '#app/platform/config/config.service';
import { LocalStore } from '#app/platform/storage/local-store';

/** The staff inbox: one live query on the most recent threads, which grows by a page at a time. */
@Service()
export class ChatInbox {
  private readonly bus = serviceBus('chat-service');
  private readonly config = inject(ConfigService);
  private readonly documents = inject(Documents);
  private readonly store = inject(LocalStore);
  private subscription: LiveSubscription | undefined;
  private pageCount = 0;

  initializeSubscriptions(): void {
    // All pages that were loaded before, so that the list stays where it was when staff return from a chat.
    this.bus.on('chat:getLastMsgs', () => this.watchPages(Math.max(this.pageCount, 1)));
    this.bus.on('chat:loadMoreMessagesForAdminHome', () => this.watchPages(this.pageCount + 1));
    this.bus.on('chat:removeLastMsgsSubscription', () => this.subscription?.stop());
    this.bus.on('auth:signedOut', () => {
      this.subscription?.stop();
      this.pageCount = 0;
    });
  }

  private watchPages(pageCount: number): Promise<void> {
    this.subscription?.stop();
    this.pageCount = pageCount;
    const limit = pageCount * this.config.environment.scrollLimit;
    const query = { ...newestFirst('lastMessageAt'), limit };
    const subscription = this.documents.watchWithFirstResult('chats', query, threads => {
      void this.store.get('uid').then(ownUid => {
        this.bus.publish(
          'chat:publishLastMsgs',
          threads.filter(({ id }) => id !== ownUid),
        );
        if (threads.length < limit) this.bus.publish('chat:msgsForAdminHomeLimitReached');
      });
    });
    this.subscription = subscription;
    return subscription.firstResult;
  }
}
