import { inject, Service } from '@angular/core';
import { Documents } from '#app/platform/cloud/documents';
import { ServerClock } from '#app/platform/cloud/server-clock';
import { ErrorLog } from '#app/platform/log/error-log';
import { LocalStore } from '#app/platform/storage/local-store';
import type { OutgoingText } from '#app/platform/storage/stored-values';
import { PendingMessages, unpublishedFields } from './pending-messages.ts';

type TextsById = Readonly<Record<string, OutgoingText>>;

/** Sends texts, and keeps them on the device until they are stored, so that one can be sent again after a restart. */
@Service()
export class OutgoingTexts {
  private readonly clock = inject(ServerClock);
  private readonly documents = inject(Documents);
  private readonly errors = inject(ErrorLog);
  private readonly pending = inject(PendingMessages);
  private readonly store = inject(LocalStore);
  private lastUpdate: Promise<unknown> = Promise.resolve();

  /** Resolves to whether the message was stored. */
  send(outgoing: OutgoingText): Promise<boolean> {
    const id = this.documents.newId();
    this.update(texts => ({ ...texts, [id]: outgoing }));
    return this.pending.send(this.toPending(id, outgoing));
  }

  /** Offers a retry for each text of the thread that was not stored before the app closed. */
  async restore(thread: OutgoingText['thread']): Promise<void> {
    await this.lastUpdate;
    for (const [id, outgoing] of Object.entries((await this.store.get('outgoingTexts')) ?? {}))
      if (outgoing.thread === thread && !this.pending.has(id))
        this.pending.addFailed(this.toPending(id, outgoing));
  }

  private toPending(id: string, { thread, text, fields }: OutgoingText) {
    return {
      thread,
      id,
      msgData: { ...text, ...unpublishedFields(this.clock.now()) },
      deliver: () => this.documents.set(`${thread}/${id}`, fields),
      cleanUp: () => this.update(({ [id]: _stored, ...others }) => others),
    };
  }

  /** Updates run one at a time, because each rewrites the whole map. */
  private update(change: (texts: TextsById) => TextsById): void {
    this.lastUpdate = this.lastUpdate.then(() =>
      this.errors.guard('chat-service:outgoingTexts', async () =>
        this.store.set('outgoingTexts', change((await this.store.get('outgoingTexts')) ?? {})),
      ),
    );
  }
}
