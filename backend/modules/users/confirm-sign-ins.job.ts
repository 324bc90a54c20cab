import { isDeepStrictEqual } from 'node:util';
import { openStatuses } from '#domain/order/order-status';
import type { User } from '#domain/user/user';
import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';
import type { DocumentStore } from '#backend/engine/store/store';
import type { Transaction } from '#backend/engine/store/transaction';
import { parseSignInMethod } from '#backend/services/auth/accounts';
import { describeSignIn } from './confirm-sign-in.ts';
import { isOwnNumber } from './read-contact.ts';

/** Small, because each user takes several writes, for which others wait. */
const BATCH_SIZE = 20;

/**
 * Corrects the users whose app has stored another sign-in method or phone number than their own, which earlier releases
 * accepted. Each job handles one batch, in the order of the sign-in methods' ids.
 */
export const confirmSignIns = defineJob('confirmSignIns', async (afterId, { store }: BackendContext) => {
  const methods = await store.list('signInWays', { where: [['$id', '>', afterId]], limit: BATCH_SIZE });
  const purchases = await listUnconfirmedPurchases([...new Set(methods.map(({ uid }) => uid))], store);
  return async tx => {
    await tx.prefetch(methods.flatMap(({ uid }) => [`users/${uid}`, `chats/${uid}`, `block/${uid}`]));
    for (const { id, uid } of methods) {
      const user = await tx.read(`users/${uid}`);
      // Staff prepare a record before the first sign-in, which then completes it.
      if (!user?.setFromUI) continue;
      // The record of an erased customer stays, without the data.
      if ((await tx.read(`block/${uid}`))?.deleteData) continue;
      const confirmed = { ...user, ...describeSignIn(parseSignInMethod(id)) };
      if (!isDeepStrictEqual(user, confirmed)) await tx.set(`users/${uid}`, confirmed);
      for (const { userId, path } of purchases) if (userId === uid) await confirmContact(path, confirmed, tx);
    }
    if (methods.length === BATCH_SIZE) await tx.enqueue('confirmSignIns', methods.at(-1)!.id);
  };
});

type PurchasePath = `orders/${string}` | `subscriptions/${string}`;

/** Returns the open orders and the subscriptions from before the numbers in their addresses were compared with the users'. */
async function listUnconfirmedPurchases(
  uids: readonly string[],
  store: DocumentStore,
): Promise<{ userId: string; path: PurchasePath }[]> {
  if (!uids.length) return [];
  const [orders, subscriptions] = await Promise.all([
    store.list('orders', {
      where: [
        ['userId', 'in', uids],
        ['status', 'in', openStatuses],
      ],
    }),
    store.list('subscriptions', { where: [['userId', 'in', uids]] }),
  ]);
  return [
    ...orders.map(order => ({ ...order, path: `orders/${order.id}` as const })),
    ...subscriptions.map(plan => ({ ...plan, path: `subscriptions/${plan.id}` as const })),
  ].filter(({ isPhoneVerified }) => isPhoneVerified === undefined);
}

/** Staff would otherwise be warned of the number of every customer who ordered before. */
async function confirmContact(path: PurchasePath, user: User, tx: Transaction): Promise<void> {
  const purchase = await tx.read(path);
  if (purchase?.address && (await isOwnNumber(purchase.address.phoneNo, user, tx)))
    await tx.update(path, { isPhoneVerified: true });
}
