import { isDeepStrictEqual } from 'node:util';
import type { Order } from '#domain/order/order';
import { undispatchedStatuses } from '#domain/order/order-status';
import { roundMoney } from '#domain/pricing/round-money';
import { isObject } from '#backend/engine/access/validators';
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

/** Logs what staff credit to a wallet or take from it, whether they enter the amount or refund an order. */
const logWalletEntry = onWrite('users/{uid}/walletTransactions/{id}', async ({ after, ids: [uid] }, tx) => {
  if (!after || !tx.client?.isStaff) return;
  const { type, amount } = after;
  logAfterCommit(type === 'credit' ? 'wallet credited' : 'wallet charged', { uid, amount }, tx);
});

/**
 * Logs what staff record about an order's money: each amount in the ledger that changes, such as collected cash in
 * "paid.other" or a refund in "refunded.onReturn", and the price of items that came back, or became unavailable after the goods had
 * left.
 */
const logOrderMoney = onWrite('orders/{id}', async ({ before, after }, tx) => {
  if (!before || !after || !tx.client?.isStaff) return;
  const hasLeft = !undispatchedStatuses.includes(after.status);
  const listMoney = ({ ledger, unavailablePrice = 0, returnedPrice = 0 }: Order) =>
    listAmounts({ ...ledger, returnedPrice, ...(hasLeft && { unavailablePrice }) });
  const isPaid = after.payment.completed;
  const changes = {
    ...subtractAmounts(listMoney(after), listMoney(before)),
    ...(isPaid !== before.payment.completed && { isPaid }),
  };
  if (Object.keys(changes).length)
    logAfterCommit('order money changed', { order: after.orderId ?? undefined, ...changes }, tx);
});

type Amounts = Readonly<Record<string, number>>;

/** Returns all amounts of a ledger by their path, so that new fields are logged, too. */
const listAmounts = (ledger: object, prefix = ''): Amounts =>
  Object.assign(
    {},
    ...Object.entries(ledger).map(([name, value]) => {
      if (typeof value === 'number') return { [prefix + name]: value };
      return isObject(value) ? listAmounts(value as object, `${prefix + name}.`) : {};
    }),
  ) as Amounts;

function subtractAmounts(after: Amounts, before: Amounts): Amounts {
  const names = Object.keys({ ...before, ...after });
  const changes = names.map(name => [name, roundMoney((after[name] ?? 0) - (before[name] ?? 0))] as const);
  return Object.fromEntries(changes.filter(([, change]) => change));
}

/**
 * Log the changes to who can do what, to where the money goes, and whatever staff do with money. Triggers see every write, so a
 * new function needs no entry of its own.
 */
export const auditTriggers: readonly Trigger[] = [
  logRoleChange,
  logWalletEntry,
  logOrderMoney,
  ...['features/managers/managersList/{uid}', 'block/{uid}'].map(logChanges('access changed')),
  ...['payment/{name}', 'payment/{name}/private/keys', 'config/{name}'].map(
    logChanges('payment settings changed'),
  ),
];
