import { nextPickDropStatus, PICK_DROP_ORDERS } from '#domain/pick-drop/pick-drop-order';
import type { Transaction } from '#backend/engine/store/transaction';
import { onWrite } from '#backend/engine/store/trigger';
import { translateFor } from '#backend/services/translate';
import { enqueuePush } from '../chat/push-to-users.job.ts';
import { sendShopMessage } from '../chat/send-shop-message.ts';
import { creditWallet } from '../wallet/credit.ts';

/** The id of the wallet transaction that paid for a job. */
export const pickDropDebitId = (jobId: string) => `pick-drop-${jobId}`;

/** Names a job in a text that this user reads: "Pick And Drop: 12". */
export const describePickDrop = async (orderNumber: number, uid: string, tx: Transaction): Promise<string> =>
  `${await translateFor(uid, 'PICK_AND_DROP', 'pick_and_drop', tx)}: ${orderNumber}`;

/** Notifies an agent of a new job, or of one that was given to another agent before. */
export const notifyPickDropAgent = onWrite(`${PICK_DROP_ORDERS}/{id}`, async ({ before, after: job }, tx) => {
  const agentId = job?.delivery.agentId;
  if (!agentId || agentId === before?.delivery.agentId || !nextPickDropStatus[job.status]) return;
  const title = await translateFor(agentId, 'ADMIN_CHAT', 'new_order_placed', tx);
  await enqueuePush([agentId], { title, body: await describePickDrop(job.orderId, agentId, tx) }, tx);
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
