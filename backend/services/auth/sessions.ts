import { createHash, randomBytes } from 'node:crypto';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

const DAY_MS = 24 * 60 * 60_000;
/** A session expires after this long without use. */
const MAX_IDLE_MS = 180 * DAY_MS;

interface Session {
  uid: string;
  usedAt: Date;
}

/** Keeps users signed in across app and server restarts. Only the client has the token; the server stores its hash. */
export class Sessions {
  private readonly store: DocumentStore;

  constructor(store: DocumentStore) {
    this.store = store;
  }

  async create(uid: string): Promise<string> {
    const session = `${uid}.${randomBytes(32).toString('base64url')}`;
    await this.store.transaction(tx => tx.set(sessionPath(session), { uid, usedAt: tx.now }));
    return session;
  }

  /** Returns the session's uid and extends its lifetime, or undefined if the session has ended. */
  resume(session: string): Promise<string | undefined> {
    return this.store.transaction(async tx => {
      const path = sessionPath(session);
      const stored = await tx.read<Session>(path);
      if (!stored) return undefined;
      const idleMs = tx.now.getTime() - stored.usedAt.getTime();
      if (idleMs > MAX_IDLE_MS) {
        await tx.delete(path);
        return undefined;
      }
      if (idleMs > DAY_MS) await tx.update(path, { usedAt: tx.now });
      return stored.uid;
    });
  }

  revoke(session: string): Promise<void> {
    return this.store.transaction(tx => tx.delete(sessionPath(session)));
  }
}

/** Extracts the uid from a session token without validating it, so it also works for ended sessions. */
export const uidFromSession = (session: string) => session.slice(0, Math.max(session.lastIndexOf('.'), 0));

export async function revokeSessions(uid: string, tx: Transaction): Promise<void> {
  const sessions = await tx.list<Session>('sessions', { where: [['uid', '==', uid]] });
  for (const { id } of sessions) await tx.delete(`sessions/${id}`);
}

const sessionPath = (session: string) =>
  `sessions/${createHash('sha256').update(session).digest('base64url')}`;
