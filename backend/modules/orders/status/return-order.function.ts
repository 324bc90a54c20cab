import { z } from 'zod';
import { refundableAmount, splitRefund } from '#domain/order/order-balance';
import { canChangeStatus } from '#domain/order/status-transitions';
import { roundMoney } from '#domain/pricing/round-money';
import { callable } from '../../callable.ts';
import { sendShopMessage } from '../../chat/send-shop-message.ts';
import { orderDocIdSchema } from '../read-own-order.ts';
import { creditRefund } from '../refund.ts';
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
      if (amount !== roundMoney(amount) || amount < 0 || amount > refundableAmount(order))
        return { status: false };
      // There is no wallet to credit.
      if (amount > 0 && !(await tx.read(`users/${order.userId}`))) return { status: false };

      const options = {
        occasion: 'onReturn',
        label: ['SHARED', 'returned'],
        includesByHand: true,
        changes: { status: 'Returned' },
      } as const;
      const isRefunded = await creditRefund({ ...order, id }, splitRefund(order, amount), options, tx);
      if (!isRefunded) await tx.update(`orders/${id}`, options.changes);
      await sendShopMessage(order.userId, { type: 'order', status: 'Returned', orderId: order.orderId! }, tx);
      return { status: true };
    }),
});
