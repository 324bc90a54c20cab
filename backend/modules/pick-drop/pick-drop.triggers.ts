import { nextPickDropStatus, PICK_DROP_ORDERS } from '#domain/pick-drop/pick-drop-order';
import { onWrite } from '#backend/engine/store/trigger';
import { translateFor } from '#backend/services/translate';
import { creditWallet } from '../wallet/credit.ts';

/** The id of the wallet transaction that paid for a job. */
export const pickDropDebitId = (jobId: string) => `pick-drop-${jobId}`;

/** Returns what the customer paid to the wallet, once, when an open job is cancelled. */
export const refundCancelledPickDrop = onWrite(
  `${PICK_DROP_ORDERS}/{id}`,
  async ({ before, after, ids: [id] }, tx) => {
    if (!before || !nextPickDropStatus[before.status] || after?.status !== 'cancelled') return;
    const { user, orderId: orderNumber, delivery } = before;
    if (!(await tx.read(`users/${user.id}`))) return;
    const cancelled = await translateFor(user.id, 'SHARED', 'cancelled', tx);
    const message = `${await translateFor(user.id, 'PICK_AND_DROP', 'pick_and_drop', tx)}: ${orderNumber} (${cancelled})`;
    // Staff may have changed the price since.
    const debit = await tx.read(`users/${user.id}/walletTransactions/${pickDropDebitId(id!)}`);
    const entry = { id: `pick-drop-refund-${id}`, amount: debit?.amount ?? delivery.cost, message };
    await creditWallet(user.id, { ...entry, to: 'balance' }, tx);
  },
);
