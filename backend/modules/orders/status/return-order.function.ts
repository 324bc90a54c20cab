import { z } from 'zod';
import { refundableAmount } from '#domain/order/order-balance';
import { canChangeStatus } from '#domain/order/status-transitions';
import { callable } from '../../callable.ts';
import { sendShopMessage } from '../../chat/send-shop-message.ts';
import { creditWallet } from '../../wallet/credit.ts';
import { describeOrderEntry } from '../order-number.ts';
import { orderDocIdSchema } from '../read-own-order.ts';
import { managesOrders } from './find-order.ts';

/** Records the return of a delivered order, and refunds up to what was paid to the customer's wallet. */
export const returnOrderByAdmin = callable({
  name: 'orders-returnOrderByAdmin',
  allow: managesOrders,
  input: z.object({ order: z.object({ id: orderDocIdSchema }), refundAmount: z.number() }),
  run: ({ order: { id }, refundAmount: amount }, { backend: { store } }) =>
    store.transaction(async tx => {
      const order = await tx.read(`orders/${id}`);
      // A repeat succeeds. Another amount must not look as if it had been refunded.
      if (order?.status === 'Returned') return { status: amount === (order.ledger?.refunded?.onReturn ?? 0) };
      if (!order || !canChangeStatus(order, 'admin', 'Returned')) return { status: false };
      if (!Number.isInteger(amount) || amount < 0 || amount > refundableAmount(order))
        return { status: false };

      await tx.update(`orders/${id}`, {
        status: 'Returned',
        ...(amount > 0 && { 'ledger.refunded.onReturn': amount }),
      });
      if (amount > 0) {
        const message = await describeOrderEntry(['SHARED', 'returned'], order, tx);
        await creditWallet(order.userId, { id: `returned-${id}`, to: 'balance', amount, message }, tx);
      }
      await sendShopMessage(order.userId, { type: 'order', status: 'Returned', orderId: order.orderId! }, tx);
      return { status: true };
    }),
});
