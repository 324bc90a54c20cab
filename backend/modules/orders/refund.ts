import type { Order, OrderLedger } from '#domain/order/order';
import type { Transaction } from '#backend/engine/store/transaction';
import { creditWallet } from '../wallet/credit.ts';
import { describeOrderEntry } from './order-number.ts';

/**
 * Refunds a cancelled or rejected order: money to the wallet balance, cashback to cashback. Returns what remains paid.
 * Payments made outside the app are unverified, so staff refund those manually.
 */
export async function refundToWallet(
  { userId, orderId, ledger }: Order,
  id: string,
  tx: Transaction,
): Promise<OrderLedger['paid']> {
  const { wallet = 0, online = 0, cashback = 0, other = 0 } = ledger?.paid ?? {};
  if (wallet + online + cashback > 0) {
    // Without a wallet to credit, the amounts stay in the ledger for staff to refund.
    if (!(await tx.read(`users/${userId}`))) return ledger?.paid;
    const message = await describeOrderEntry(['ADMIN_CHAT', 'order_is_cancelled'], { orderId }, tx);
    if (wallet + online > 0)
      await creditWallet(
        userId,
        { id: `cancelled-${id}`, to: 'balance', amount: wallet + online, message },
        tx,
      );
    if (cashback > 0)
      await creditWallet(
        userId,
        { id: `cancelled-${id}-cashback`, to: 'cashback', amount: cashback, message },
        tx,
      );
  }
  return { other };
}
