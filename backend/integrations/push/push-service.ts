import type { NotificationLink } from '#domain/links/banner-link';
import { fieldOp } from '#domain/cloud/values';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

export interface PushNotification {
  title: string;
  body: string;
  /** The screen that a tap opens. */
  link?: NotificationLink;
}

/** Sends a notification to one device. Returns 'gone' if the app was uninstalled or has a new token. */
export type SendPush = (token: string, notification: PushNotification) => Promise<'delivered' | 'gone'>;

/** Removes a device token from every user except `owner`. */
export async function unassignDeviceToken(token: string, tx: Transaction, owner?: string): Promise<void> {
  for (const { id } of await tx.list('users', { where: [['deviceTokens', 'has', token]] }))
    if (id !== owner) await tx.update(`users/${id}`, { deviceTokens: fieldOp.arrayRemove(token) });
}

/** Sends push notifications to a user's devices and removes tokens that are no longer registered. */
export class PushService {
  private readonly store: DocumentStore;
  private readonly sendPush: SendPush;

  constructor(store: DocumentStore, sendPush: SendPush) {
    this.store = store;
    this.sendPush = sendPush;
  }

  /** Stops all notifications to this device, for every user. */
  async removeDeviceToken(token: string): Promise<void> {
    // Anyone can ask for this, so a token that nobody has must not cost a transaction.
    const owners = await this.store.list('users', { where: [['deviceTokens', 'has', token]], limit: 1 });
    if (owners.length) await this.store.transaction(tx => unassignDeviceToken(token, tx));
  }

  async sendToUser(uid: string, notification: PushNotification): Promise<void> {
    const tokens = (await this.store.read(`users/${uid}`))?.deviceTokens ?? [];
    const outcomes = await Promise.allSettled(tokens.map(token => this.sendPush(token, notification)));
    const staleTokens = tokens.filter((_, index) => {
      const outcome = outcomes[index]!;
      return outcome.status === 'fulfilled' && outcome.value === 'gone';
    });
    if (staleTokens.length)
      await this.store.transaction(tx =>
        tx.update(`users/${uid}`, { deviceTokens: fieldOp.arrayRemove(...staleTokens) }),
      );
    // A retry would notify the successful devices twice, so throw only if all failed, which points to an outage.
    const [first] = outcomes;
    if (first?.status === 'rejected' && outcomes.every(outcome => outcome.status === 'rejected'))
      throw first.reason;
  }
}
