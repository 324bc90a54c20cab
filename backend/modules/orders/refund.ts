import type { Order, OrderLedger } from '#domain/order/order';
import { remainingPaid } from '#domain/order/order-balance';
import type { Transaction } from '#backend/engine/store/transaction';
import { creditWallet } from '../wallet/credit.ts';
import { describeOrderEntry } from './order-number.ts';

/**
 * Refunds a cancelled or rejected order: money to the wallet balance, cashback to cashback. Returns what remains paid.
 * Payments made outside the app are unverified, so staff refund those manually.
 */
export async function refundToWallet(
  { userId, orderId, ledger, payment, subscription }: Order,
  orderDocId: string,
  tx: Transaction,
): Promise<OrderLedger['paid']> {
  const { wallet, online, cashback, other } = remainingPaid({ ledger });
  // Staff collected this cash with the purchase, so there is no visit at which they could hand it back.
  const cash = subscription?.purchaseOrderId && payment.mode === 'cash' ? other : 0;
  const money = wallet + online + cash;
  if (money + cashback > 0) {
    // Without a wallet to credit, the amounts stay in the ledger for staff to refund.
    if (!(await tx.read(`users/${userId}`))) return ledger?.paid;
    const message = await describeOrderEntry(['ADMIN_CHAT', 'order_is_cancelled'], { orderId }, tx);
    if (money > 0)
      await creditWallet(
        userId,
        { id: `cancelled-${orderDocId}`, to: 'balance', amount: money, message },
        tx,
      );
    if (cashback > 0)
      await creditWallet(
        userId,
        { id: `cancelled-${orderDocId}-cashback`, to: 'cashback', amount: cashback, message },
        tx,
      );
  }
  return { ...ledger?.transferred, other: (ledger?.paid?.other ?? 0) - cash };
}
