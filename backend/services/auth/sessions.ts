import { randomBytes } from 'node:crypto';
import { deleteInBatches } from '#backend/engine/store/delete-in-batches';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import { logger } from '#backend/lib/logger';
import type { TokenSigner } from './tokens.ts';

const DAY_MS = 24 * 60 * 60_000;
/** A session expires after this long without use. */
const MAX_IDLE_MS = 180 * DAY_MS;

export interface Session {
  uid: string;
  usedAt: Date;
}

/** Keeps users signed in across app and server restarts. Only the client has the token; the server stores its hash. */
export class Sessions {
  private readonly store: DocumentStore;
  private readonly tokens: TokenSigner;
  private readonly endListeners = new Map<string, Set<() => void>>();

  constructor(store: DocumentStore, tokens: TokenSigner) {
    this.store = store;
    this.tokens = tokens;
    store.events.on('committed', documents => {
      for (const { collection, id, data } of documents)
        if (collection === 'sessions' && !data) this.notifyEnded(id);
    });
    store.events.on('missed', () => this.endListeners.forEach((_, id) => this.notifyIfEnded(id)));
  }

  /** Identifies a session without being able to resume it. */
  idOf(session: string): string {
    return this.tokens.hash('session', session);
  }

  async isActive(id: string): Promise<boolean> {
    return (await this.store.read(`sessions/${id}`)) !== undefined;
  }

  /** Calls the listener when the session is revoked, by any process. Returns an unsubscribe function. */
  onEnd(session: string, listener: () => void): () => void {
    const id = this.idOf(session);
    const listeners = this.endListeners.get(id) ?? new Set();
    this.endListeners.set(id, listeners.add(listener));
    // It may have been revoked while it was being resumed.
    this.notifyIfEnded(id);
    return () => {
      listeners.delete(listener);
      if (!listeners.size && this.endListeners.get(id) === listeners) this.endListeners.delete(id);
    };
  }

  async create(uid: string): Promise<string> {
    const session = `${uid}.${randomBytes(32).toString('base64url')}`;
    await this.store.transaction(tx => tx.set(this.pathOf(session), { uid, usedAt: tx.now }));
    return session;
  }

  /** Returns the session's uid, or undefined if it has ended. Takes the write lock once a day, to extend it. */
  async resume(session: string): Promise<string | undefined> {
    const path = this.pathOf(session);
    const stored = await this.store.read(path);
    if (!stored || Date.now() - stored.usedAt.getTime() <= DAY_MS) return stored?.uid;
    return this.extend(path);
  }

  revoke(session: string): Promise<void> {
    return this.store.transaction(tx => tx.delete(this.pathOf(session)));
  }

  private pathOf(session: string) {
    return `sessions/${this.idOf(session)}` as const;
  }

  private notifyIfEnded(id: string): void {
    this.isActive(id).then(
      isActive => isActive || this.notifyEnded(id),
      error => logger.error('Checking a session failed:', error),
    );
  }

  private notifyEnded(id: string): void {
    for (const listener of this.endListeners.get(id) ?? []) listener();
  }

  /** Reads the session again, because it may have been revoked while waiting for the lock. */
  private extend(path: `sessions/${string}`): Promise<string | undefined> {
    return this.store.transaction(async tx => {
      const stored = await tx.read(path);
      if (!stored) return undefined;
      if (tx.now.getTime() - stored.usedAt.getTime() > MAX_IDLE_MS) {
        await tx.delete(path);
        return undefined;
      }
      await tx.update(path, { usedAt: tx.now });
      return stored.uid;
    });
  }
}

/** Extracts the uid from a session token without validating it, so it also works for ended sessions. */
export const uidFromSession = (session: string) => session.slice(0, Math.max(session.lastIndexOf('.'), 0));

/** Deletes the sessions that are no longer valid, because nobody resumes most of them. */
export const deleteExpiredSessions = (store: DocumentStore): Promise<void> =>
  deleteInBatches('sessions', { where: [['usedAt', '<', new Date(Date.now() - MAX_IDLE_MS)]] }, store);

export async function revokeSessions(uid: string, tx: Transaction): Promise<void> {
  const sessions = await tx.list('sessions', { where: [['uid', '==', uid]] });
  for (const { id } of sessions) await tx.delete(`sessions/${id}`);
}
