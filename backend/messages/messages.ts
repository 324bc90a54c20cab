import { change } from '#domain/cloud/values';
import type { Store } from '../documents/store.ts';

/** Brings a text message on its way; fails when that is not possible. */
export type SendText = (phoneNo: string, text: string) => Promise<void>;

/** Text messages to people's phones. They cost money, so each is counted. */
export class Messages {
  private readonly store: Store;
  private readonly sendText: SendText;

  constructor(store: Store, sendText: SendText) {
    this.store = store;
    this.sendText = sendText;
  }

  async send(phoneNo: string, text: string): Promise<void> {
    await this.sendText(phoneNo, text);
    await this.store.transaction(tx =>
      tx.merge('analytics/sms', { count: change.by(1), total: change.by(1) }),
    );
  }
}
