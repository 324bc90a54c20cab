import { z } from 'zod';
import type { Order } from '#domain/order/order';
import { orderBalance, splitRefund } from '#domain/order/order-balance';
import { acceptsReturn, isWhollyReturned, returnableCounts } from '#domain/order/returned-items';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { idSchema } from '../../arguments.ts';
import { callable } from '../../callable.ts';
import { sendShopMessage } from '../../chat/send-shop-message.ts';
import { creditRefund } from '../refund.ts';
import { restock } from '../update-reservations.ts';
import { lineCountsSchema, managesOrders } from './find-order.ts';
import { sendOrderLink } from './send-order-link.ts';

/**
 * Records what has come back of a delivered order, and how much less it costs. Both are totals, so that a repeat changes nothing.
 * What has been paid beyond the new price is credited to the wallet, or owed until staff have paid it back.
 */
export const returnOrderByAdmin = callable({
  name: 'orders-returnOrderByAdmin',
  allow: managesOrders,
  input: z.object({
    order: z.object({ id: idSchema }),
    returned: lineCountsSchema(z.int().min(0)).optional(),
    refundAmount: z.number(),
    toWallet: z.boolean().default(true),
    restock: z.boolean().default(true),
  }),
  run: (
    { order: { id }, returned: counts, refundAmount: returnedPrice, toWallet, restock: isSellable },
    { backend: { store } },
  ) =>
    store.transaction(async tx => {
      const order = await tx.read(`orders/${id}`);
      const returned = counts ?? (order && returnableCounts(order));
      if (!order || !returned || !acceptsReturn(order, returned, returnedPrice)) return { status: false };

      const isAll = isWhollyReturned(order, returned);
      const status = isAll ? 'Returned' : order.status;
      const after: Order = { ...order, status, returned, returnedPrice };
      const owed = orderBalance(after).refund;
      // What was owed before can be on its way to the customer.
      const added = roundMoney(sum(Object.values(owed)) - sum(Object.values(orderBalance(order).refund)));

      const hasMore = sum(Object.values(returned)) > sum(Object.values(order.returned ?? {}));
      const changes = {
        status,
        returned,
        returnedPrice,
        ...(hasMore && { 'timeline.Returned': { time: tx.now } }),
        ...(hasMore && isSellable && { 'ledger.stock': await restock(order, after, tx) }),
      };
      // Cashback is never paid out.
      const credited = { ...splitRefund(order, toWallet ? added : 0), cashback: owed.cashback };
      const options = { occasion: 'onReturn', label: ['SHARED', 'returned'], includesByHand: true } as const;
      if (!(await creditRefund({ ...after, id }, credited, { ...options, changes }, tx)))
        await tx.update(`orders/${id}`, changes);
      if (!hasMore) return { status: true };
      if (isAll) await sendShopMessage(order.userId, { type: 'order', status, orderId: order.orderId! }, tx);
      else await sendOrderLink({ ...order, id }, ['SHARED', 'returned'], tx);
      return { status: true };
    }),
});
