import type { Update } from '#domain/cloud/document-types';
import type { WithId } from '#domain/cloud/values';
import type { Order, OrderRefunds } from '#domain/order/order';
import { orderBalance, recordRefund, type Refund } from '#domain/order/order-balance';
import { roundMoney } from '#domain/pricing/round-money';
import type { Transaction } from '#backend/engine/store/transaction';
import { creditWallet } from '../wallet/credit.ts';
import { describeOrderEntry, type EntryLabel } from './order-number.ts';

interface RefundOptions {
  occasion: keyof OrderRefunds;
  /** The label of the wallet transactions. */
  label: EntryLabel;
  /** Staff have decided to credit the part that they would otherwise return by hand, too. */
  includesByHand?: boolean;
  /** Changes of the order that belong to the refund. In a write of their own, they would run the triggers without it. */
  changes?: Update<'orders/{id}'>;
}

/**
 * Credits a refund to the customer's wallet and records it in the order's ledger. The part that staff return by hand stays
 * in the ledger until they have done so. Returns false if there was nothing to credit, or no wallet.
 */
export async function creditRefund(
  order: WithId<Order>,
  refund: Refund,
  { occasion, label, includesByHand = false, changes }: RefundOptions,
  tx: Transaction,
): Promise<boolean> {
  const credited = { ...refund, byHand: includesByHand ? refund.byHand : 0 };
  const credits = { balance: roundMoney(credited.balance + credited.byHand), cashback: credited.cashback };
  // Without a wallet to credit, staff return the amounts.
  if (!(credits.balance + credits.cashback > 0) || !(await tx.read(`users/${order.userId}`))) return false;
  const message = await describeOrderEntry(label, order, tx);
  for (const to of ['balance', 'cashback'] as const)
    if (credits[to] > 0) await creditWallet(order.userId, { to, amount: credits[to], message }, tx);
  const { returned, refunded } = recordRefund(order, credited, occasion);
  await tx.update(`orders/${order.id}`, {
    ...changes,
    'ledger.returned': returned,
    'ledger.refunded': refunded,
  });
  return true;
}

/** Refunds all that a cancelled or rejected order still holds. */
export async function refundCancelledOrder(id: string, tx: Transaction): Promise<void> {
  const order = { ...(await tx.read(`orders/${id}`))!, id };
  const options = { occasion: 'onCancellation', label: ['ADMIN_CHAT', 'order_is_cancelled'] } as const;
  await creditRefund(order, orderBalance(order).refund, options, tx);
}
