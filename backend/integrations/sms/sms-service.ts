import { fieldOp } from '#domain/cloud/values';
import type { DocumentStore } from '#backend/engine/store/store';

/** Sends an SMS. Rejects if the message cannot be sent. */
export type SendSms = (phoneNo: string, text: string) => Promise<void>;

/** Sends SMS messages and counts them, because each one costs money. */
export class SmsService {
  private readonly store: DocumentStore;
  private readonly sendSms: SendSms;

  constructor(store: DocumentStore, sendSms: SendSms) {
    this.store = store;
    this.sendSms = sendSms;
  }

  async send(phoneNo: string, text: string): Promise<void> {
    await this.sendSms(phoneNo, text);
    await this.store.transaction(tx => tx.merge('analytics/sms', { count: fieldOp.increment(1) }));
  }
}
