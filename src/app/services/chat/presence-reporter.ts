import { DestroyRef, inject, Service } from '@angular/core';
import { PRESENCE_RENEWAL_MS, type ChatPresence } from '#domain/chat/chat-thread';
import { Connection } from '#app/platform/cloud/connection';
import { Functions } from '#app/platform/cloud/functions';

/**
 * Tells the server which conversation is on screen. Its messages then count as read and cause no push notification.
 * The server forgets this when the connection ends, so it is reported again after every reconnect.
 */
@Service()
export class PresenceReporter {
  private readonly connection = inject(Connection);
  private readonly functions = inject(Functions);
  private presence: ChatPresence | null = null;
  private renewalTimer: ReturnType<typeof setInterval> | undefined;

  constructor() {
    const renew = () => this.presence && this.report();
    this.connection.listen({ resubscribe: renew });
    document.addEventListener('visibilitychange', renew);
    inject(DestroyRef).onDestroy(() => {
      document.removeEventListener('visibilitychange', renew);
      clearInterval(this.renewalTimer);
    });
  }

  enter(presence: ChatPresence): void {
    this.presence = presence;
    clearInterval(this.renewalTimer);
    this.renewalTimer = setInterval(() => document.hidden || this.report(), PRESENCE_RENEWAL_MS);
    this.report();
  }

  leave(): void {
    if (!this.presence) return;
    this.presence = null;
    clearInterval(this.renewalTimer);
    this.report();
  }

  /** An app in the background counts as away. A failure is ignored, because the next renewal or expiry corrects it. */
  private report(): void {
    if (!this.connection.isOpen) return;
    this.functions.call('chat-setPresence', document.hidden ? null : this.presence).catch(() => undefined);
  }
}
