import { isDeepStrictEqual } from 'node:util';
import type { Transaction, Trigger } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { logSecurityEvent } from '#backend/lib/logger';

/** The actor of the demo data, whose writes are not logged. */
export const SEED_ACTOR = 'demo seed';

function logAfterCommit(
  event: string,
  details: Parameters<typeof logSecurityEvent>[1],
  tx: Transaction,
): void {
  const by = tx.actor ?? 'server';
  if (by !== SEED_ACTOR) tx.afterCommit(() => logSecurityEvent(event, { ...details, by }));
}

const logRoleChange = onWrite('users/{uid}', async ({ before, after, ids: [uid] }, tx) => {
  const [from, to] = [before?.role ?? 'user', after?.role ?? 'user'];
  if (from !== to) logAfterCommit('role changed', { uid, from, to }, tx);
});

/** Logs the names of the changed fields but never their values, which may be secrets. */
const logChanges = (event: string) => (pattern: string) =>
  onWrite(pattern, async ({ path, before = {}, after = {} }, tx) => {
    const fields = Object.keys({ ...before, ...after }).filter(
      name => !isDeepStrictEqual(before[name], after[name]),
    );
    logAfterCommit(event, { path, fields }, tx);
  });

/** Log the changes to who can do what, and to where the money goes. */
export const auditTriggers: readonly Trigger[] = [
  logRoleChange,
  ...['features/managers/managersList/{uid}', 'block/{uid}'].map(logChanges('access changed')),
  ...['payment/{name}', 'payment/{name}/private/keys', 'config/{name}'].map(
    logChanges('payment settings changed'),
  ),
];
