import { findParcelHolder, nextPickDropStatus, PICK_DROP_ORDERS } from '#domain/pick-drop/pick-drop-order';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { translateFor } from '#backend/services/translate';
import { filterReachable, findStaff } from '../chat/messages.triggers.ts';
import { enqueuePush } from '../chat/push-to-users.job.ts';
import { sendShopMessage } from '../chat/send-shop-message.ts';
import { creditWallet } from '../wallet/credit.ts';

/** The id of the wallet transaction that paid for a job. */
export const pickDropDebitId = (jobId: string) => `pick-drop-${jobId}`;

/** Names a job in a text that this user reads: "Pick And Drop: 12". */
export const describePickDrop = async (orderNumber: number, uid: string, tx: Transaction): Promise<string> =>
  `${await translateFor(uid, 'PICK_AND_DROP', 'pick_and_drop', tx)}: ${orderNumber}`;

/**
 * Notifies an agent who gets a job, or the administrators of a job that no agent can take. Managers cannot
 * assign it.
 */
export const announcePickDrop = onWrite(`${PICK_DROP_ORDERS}/{id}`, async ({ before, after: job }, tx) => {
  if (!job || !nextPickDropStatus[job.status]) return;
  const { agentId } = job.delivery;
  if (before && before.delivery.agentId === agentId) return;
  const holder = findParcelHolder(job);
  // Administrators assign the job with the command line.
  const link = agentId ? { link: { type: 'pickDropMsg' } as const } : {};
  for (const uid of agentId ? [agentId] : await filterReachable(await findStaff('adminOnly', tx), tx)) {
    const title = await translateFor(uid, 'ADMIN_CHAT', 'new_order_placed', tx);
    const body = await describePickDrop(job.orderId, uid, tx);
    const note = holder ? ` (${await translateFor(uid, 'PICKUP_ORDERS', 'picked', tx)}: ${holder})` : '';
    await enqueuePush([uid], { title, body: body + note, ...link }, tx);
  }
});

/** Returns what the customer paid to the wallet, once, when an open job is cancelled, and says so in the chat. */
export const refundCancelledPickDrop = onWrite(
  `${PICK_DROP_ORDERS}/{id}`,
  async ({ before, after, ids: [id] }, tx) => {
    if (!before || !nextPickDropStatus[before.status] || after?.status !== 'cancelled') return;
    const { user, orderId: orderNumber, delivery } = before;
    if (!(await tx.read(`users/${user.id}`))) return;
    const cancelled = await translateFor(user.id, 'SHARED', 'cancelled', tx);
    const message = `${await describePickDrop(orderNumber, user.id, tx)} (${cancelled})`;
    // Staff may have changed the price since.
    const debit = await tx.read(`users/${user.id}/walletTransactions/${pickDropDebitId(id!)}`);
    const refundId = `pick-drop-refund-${id}`;
    const entry = { id: refundId, amount: debit?.amount ?? delivery.cost, message };
    await creditWallet(user.id, { ...entry, to: 'balance' }, tx);
    await sendShopMessage(user.id, { id: refundId, type: 'txt', message }, tx);
  },
);
