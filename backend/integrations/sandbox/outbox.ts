/** A message that a fake service recorded instead of sending. */
export interface OutboxMessage {
  kind: 'text message' | 'push' | 'payment';
  at: Date;
  to: string;
  title?: string;
  text: string;
  /** The screen that a tap on the push notification opens. */
  link?: Readonly<Record<string, unknown>>;
}

const MAX_PER_KIND = 200;

/** Stores the most recent SMS, push messages and payments in sandbox mode, so that testers can read them. */
export class Outbox {
  private readonly messages: OutboxMessage[] = [];

  get newestFirst(): readonly OutboxMessage[] {
    return this.messages.toReversed();
  }

  add(message: Omit<OutboxMessage, 'at'>): void {
    this.messages.push({ ...message, at: new Date() });
    // Counted by kind, or the push messages of a broadcast would remove a sign-in code before it is read.
    const sameKind = this.messages.filter(({ kind }) => kind === message.kind);
    if (sameKind.length > MAX_PER_KIND) this.messages.splice(this.messages.indexOf(sameKind[0]!), 1);
  }
}
