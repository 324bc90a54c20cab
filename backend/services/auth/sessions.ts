import { createHash, randomBytes } from 'node:crypto';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';

const day = 24 * 60 * 60_000;
/** Of a phone that nobody has opened the shop on for so long. */
const idleEnd = 180 * day;

interface Session {
  uid: string;
  usedAt: Date;
}

/** Keeps people signed in over restarts of app and backend. Only the phone knows a session's text. */
export class Sessions {
  private readonly store: DocumentStore;

  constructor(store: DocumentStore) {
    this.store = store;
  }

  async create(uid: string): Promise<string> {
    const session = `${uid}.${randomBytes(32).toString('base64url')}`;
    await this.store.transaction(tx => tx.set(pathOf(session), { uid, usedAt: tx.now }));
    return session;
  }

  /** Whose it is; undefined when it has ended. */
  resume(session: string): Promise<string | undefined> {
    return this.store.transaction(async tx => {
      const path = pathOf(session);
      const kept = await tx.read<Session>(path);
      if (!kept) return undefined;
      const idle = tx.now.getTime() - kept.usedAt.getTime();
      if (idle > idleEnd) {
        await tx.delete(path);
        return undefined;
      }
      if (idle > day) await tx.update(path, { usedAt: tx.now });
      return kept.uid;
    });
  }

  revoke(session: string): Promise<void> {
    return this.store.transaction(tx => tx.delete(pathOf(session)));
  }
}

/** Also of a session that has ended. */
export const uidFromSession = (session: string) => session.slice(0, Math.max(session.lastIndexOf('.'), 0));

export async function revokeSessions(uid: string, tx: Transaction): Promise<void> {
  const sessions = await tx.list<Session>('sessions', { where: [['uid', '==', uid]] });
  for (const { id } of sessions) await tx.delete(`sessions/${id}`);
}

const pathOf = (session: string) => `sessions/${createHash('sha256').update(session).digest('base64url')}`;
