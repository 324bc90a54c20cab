import { fieldOp } from '#domain/cloud/values';
import type { User } from '#domain/user/user';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

export interface PushNotification {
  title: string;
  body: string;
  /** Where a tap leads, in the form of the links on banners. */
  link?: Readonly<Record<string, unknown>>;
}

/** Hands a notice over for one device. 'gone': the app was removed there, or has a new token. */
export type SendPush = (token: string, notice: PushNotification) => Promise<'delivered' | 'gone'>;

/** From everybody but the person who has it now. */
export async function unassignDeviceToken(token: string, tx: Transaction, owner?: string): Promise<void> {
  for (const { id } of await tx.list('users', { where: [['deviceTokens', 'has', token]] }))
    if (id !== owner) await tx.update(`users/${id}`, { deviceTokens: fieldOp.arrayRemove(token) });
}

/** Notices on the lock screens of a person's devices. */
export class PushService {
  private readonly store: DocumentStore;
  private readonly deliver: SendPush;

  constructor(store: DocumentStore, deliver: SendPush) {
    this.store = store;
    this.deliver = deliver;
  }

  /** Nobody's notices go to this device any more. */
  removeDeviceToken(token: string): Promise<void> {
    return this.store.transaction(tx => unassignDeviceToken(token, tx));
  }

  async sendToUser(uid: string, notice: PushNotification): Promise<void> {
    const tokens = (await this.store.read<User>(`users/${uid}`))?.deviceTokens ?? [];
    const outcomes = await Promise.allSettled(tokens.map(token => this.deliver(token, notice)));
    const gone = tokens.filter((_, device) => {
      const outcome = outcomes[device]!;
      return outcome.status === 'fulfilled' && outcome.value === 'gone';
    });
    if (gone.length)
      await this.store.transaction(tx =>
        tx.update(`users/${uid}`, { deviceTokens: fieldOp.arrayRemove(...gone) }),
      );
    // Trying again would reach the others twice; only when nobody was reached is the service itself to blame.
    const [first] = outcomes;
    if (first?.status === 'rejected' && outcomes.every(outcome => outcome.status === 'rejected'))
      throw first.reason;
  }
}
