import { fieldOp } from '#domain/cloud/values';
import type { DocumentStore } from '#backend/engine/store/store';

/** Brings a text message on its way; fails when that is not possible. */
export type SendSms = (phoneNo: string, text: string) => Promise<void>;

/** Text messages to people's phones. They cost money, so each is counted. */
export class SmsService {
  private readonly store: DocumentStore;
  private readonly sendText: SendSms;

  constructor(store: DocumentStore, sendText: SendSms) {
    this.store = store;
    this.sendText = sendText;
  }

  async send(phoneNo: string, text: string): Promise<void> {
    await this.sendText(phoneNo, text);
    await this.store.transaction(tx =>
      tx.merge('analytics/sms', { count: fieldOp.increment(1), total: fieldOp.increment(1) }),
    );
  }
}
