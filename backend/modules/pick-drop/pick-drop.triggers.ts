import { nextPickDropStatus, PICK_DROP_ORDERS } from '#domain/pick-drop/pick-drop-order';
import { onWrite } from '#backend/engine/store/trigger';
import { translateFor } from '#backend/services/translate';
import { creditWallet } from '../wallet/credit.ts';

/** Returns the price to the wallet, once, when an open job is cancelled. */
export const refundCancelledPickDrop = onWrite(
  `${PICK_DROP_ORDERS}/{id}`,
  async ({ before, after, ids: [id] }, tx) => {
    if (!before || !nextPickDropStatus[before.status] || after?.status !== 'cancelled') return;
    const { user, orderId: orderNumber, delivery } = before;
    if (!(await tx.read(`users/${user.id}`))) return;
    const cancelled = await translateFor(user.id, 'SHARED', 'cancelled', tx);
    const message = `${await translateFor(user.id, 'PICK_AND_DROP', 'pick_and_drop', tx)}: ${orderNumber} (${cancelled})`;
    const entry = { id: `pick-drop-refund-${id}`, amount: delivery.cost, message };
    await creditWallet(user.id, { ...entry, to: 'balance' }, tx);
  },
);
