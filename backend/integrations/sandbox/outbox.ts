/** What a stand-in sent in place of the real service. */
export interface OutboxMessage {
  kind: 'text message' | 'push';
  at: Date;
  to: string;
  title?: string;
  text: string;
}

/** Keeps what text messages and push would have carried to people's phones, for whoever tries out the shop. */
export class Outbox {
  private readonly kept: OutboxMessage[] = [];

  get newestFirst(): readonly OutboxMessage[] {
    return this.kept.toReversed();
  }

  put(note: Omit<OutboxMessage, 'at'>): void {
    this.kept.push({ ...note, at: new Date() });
    if (this.kept.length > 200) this.kept.shift();
  }
}
