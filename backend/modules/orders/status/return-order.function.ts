import { z } from 'zod';
import type { Order } from '#domain/order/order';
import {
  agreedRefund,
  canCorrectRefund,
  orderBalance,
  refundableAmount,
  splitRefund,
  suppliedPrice,
} from '#domain/order/order-balance';
import { canChangeStatus } from '#domain/order/status-transitions';
import { sum } from '#domain/pricing/line-amounts';
import { roundMoney } from '#domain/pricing/round-money';
import { callable } from '../../callable.ts';
import { sendShopMessage } from '../../chat/send-shop-message.ts';
import { orderDocIdSchema } from '../read-own-order.ts';
import { creditRefund } from '../refund.ts';
import { managesOrders } from './find-order.ts';

/**
 * Records the return of a delivered order, and what goes back to the customer, up to what was paid. It is credited to the wallet,
 * or stays listed as owed until staff have paid it back in another way. Until then, another call corrects the amount.
 */
export const returnOrderByAdmin = callable({
  name: 'orders-returnOrderByAdmin',
  allow: managesOrders,
  input: z.object({
    order: z.object({ id: orderDocIdSchema }),
    refundAmount: z.number(),
    toWallet: z.boolean().default(true),
    earlierRefund: z.number().optional(),
  }),
  run: ({ order: { id }, refundAmount: amount, toWallet, earlierRefund }, { backend: { store } }) =>
    store.transaction(async tx => {
      const order = await tx.read(`orders/${id}`);
      // Somebody else can have returned the order or corrected the amount meanwhile.
      const isCorrection =
        order !== undefined && canCorrectRefund(order) && order.ledger?.returnRefund === earlierRefund;
      if (order?.status === 'Returned' && !isCorrection)
        return { status: isAlreadyRefunded(order, amount, toWallet) };
      if (!order || !(isCorrection || canChangeStatus(order, 'admin', 'Returned'))) return { status: false };
      const refundable = refundableAmount(order);
      if (amount !== roundMoney(amount) || amount < 0 || amount > refundable) return { status: false };
      // There is no wallet to credit.
      if (toWallet && amount > 0 && !(await tx.read(`users/${order.userId}`))) return { status: false };

      // The unpaid rest of the price is no longer due, and goes back if it arrives.
      const unpaid = orderBalance(order).isPaid && refundable ? 0 : suppliedPrice(order) - refundable;
      const options = {
        occasion: 'onReturn',
        label: ['SHARED', 'returned'],
        includesByHand: true,
        changes: {
          status: 'Returned',
          'ledger.returnRefund': roundMoney(amount + Math.max(0, unpaid)),
        },
      } as const;
      const refund = splitRefund(order, amount);
      // Cashback is never paid out.
      const credited = toWallet ? refund : { balance: 0, cashback: refund.cashback, byHand: 0 };
      const isRefunded = await creditRefund({ ...order, id }, credited, options, tx);
      if (!isRefunded) await tx.update(`orders/${id}`, options.changes);
      const note = { type: 'order', status: 'Returned', orderId: order.orderId! } as const;
      if (!isCorrection) await sendShopMessage(order.userId, note, tx);
      return { status: true };
    }),
});

/**
 * Whether this is what has become of a returned order, so that a repeated call succeeds. Neither another amount nor a refund that
 * went another way must look as if it had been done.
 */
function isAlreadyRefunded(order: Order, amount: number, toWallet: boolean): boolean {
  const { paid, returned, refunded } = order.ledger ?? {};
  // The unpaid rest of the price does not come back.
  const received = roundMoney(sum(Object.values(paid ?? {})) - orderBalance(order).price);
  if (amount !== Math.min(agreedRefund(order), received)) return false;
  const credited = refunded?.onReturn ?? 0;
  // Cashback is credited in any case.
  return toWallet ? credited === amount : credited <= (returned?.cashback ?? 0);
}
