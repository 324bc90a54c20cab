import type { WithId } from '#domain/cloud/values';
import type { Order, OrderPayment, PaymentClaim, PaymentMode } from '#domain/order/order';
import { paidOnline, totalDue, type WalletShares } from '#domain/payment/payment-terms';
import { isGateway, isPaidByProof } from '#domain/payment/surcharge';
import { debitedShares } from '#domain/payment/wallet-shares';
import { roundMoney } from '#domain/pricing/round-money';
import type { Transaction } from '#backend/engine/store/transaction';
import { translateFor } from '#backend/services/translate';
import { removePaymentPrompts, sendShopMessage } from '../../chat/send-shop-message.ts';
import { formatOrderNumber } from '../../orders/order-number.ts';
import { creditWallet } from '../../wallet/credit.ts';
import { debitWallet } from '../../wallet/debit.ts';
import type { PreparedPayment } from './prepare-order-payment.ts';

interface Settlement extends PreparedPayment {
  mode: PaymentMode;
  /** What a gateway has captured, in currency units. */
  online?: number;
  /** Set if only the customer says that the payment was made. It confirms the order, which stays unpaid. */
  claim?: PaymentClaim;
  /** The gateway's identifiers, or the proof of a manual payment. */
  record?: Partial<Pick<OrderPayment, 'details' | 'screenshot' | 'optionName' | 'textDetails'>>;
  /** Leaves a pending order for staff to confirm or reject. */
  awaitsReview?: boolean;
}

/**
 * Records a payment in any mode: debits the wallet, stores the terms, confirms a pending order and updates the chat.
 * The caller has checked in the same transaction that the order can be paid on these terms.
 */
export async function settleOrder(
  order: WithId<Order>,
  settlement: Settlement,
  tx: Transaction,
): Promise<void> {
  const { terms, schedule, mode, record, awaitsReview = false, claim } = settlement;
  const { walletAmount, cashbackAmount } = terms;
  const online = roundMoney(paidOnline(order) + (settlement.online ?? 0));
  const rest = roundMoney(totalDue(order, terms) - (settlement.online ?? 0));
  const isPartial = terms.partialPayment.status && rest > 0;
  const other = isPaidByProof(mode) && !claim ? Math.max(0, rest) : 0;

  // A payment that is due in cash has no `status`: "pending" or "failed" would make the app offer payment again.
  const payment: OrderPayment = claim
    ? { completed: false, mode: null, details: null }
    : mode === 'cash' || isPartial
      ? { completed: false, mode: 'cash', details: { amount: rest } }
      : { completed: true, mode, details: null, status: 'completed', ...record };
  const partialPayment = isPartial
    ? { status: true, cod: terms.partialPayment.cod, online: { amount: online, completed: true, mode } }
    : mode === 'cash' && order.partialPayment?.online.completed
      ? order.partialPayment
      : { status: false, cod: 0, online: { amount: 0, completed: false } };

  await debitShares(order, terms, tx);
  await tx.update(`orders/${order.id}`, {
    ...terms,
    ...schedule,
    payment,
    partialPayment,
    status: order.status === 'Pending' && !awaitsReview ? 'Confirmed' : order.status,
    'ledger.paid': {
      wallet: walletAmount,
      cashback: cashbackAmount,
      online,
      other: roundMoney((order.ledger?.paid?.other ?? 0) + other),
    },
    ...(claim && { claim }),
  });

  const orderNumber = order.orderId!;
  await removePaymentPrompts(order.userId, orderNumber, tx);
  if (isGateway(mode) || mode === 'wallet')
    await sendShopMessage(
      order.userId,
      { type: 'order', author: 'user', status: 'PaymentMsg', orderId: orderNumber, paymentMode: mode },
      tx,
    );
}

/** Moves only the difference from what an earlier choice has debited, so a repeated call moves nothing. */
async function debitShares(order: Order, terms: WalletShares, tx: Transaction): Promise<void> {
  const debited = debitedShares(order);
  const differences = [
    ['balance', roundMoney(terms.walletAmount - debited.walletAmount)],
    ['cashback', roundMoney(terms.cashbackAmount - debited.cashbackAmount)],
  ] as const;
  for (const [balance, amount] of differences.filter(([, amount]) => amount !== 0)) {
    const label = await translateFor(order.userId, 'AUTO_CONFIRM_PAYMENT', 'header_text', tx);
    const message = `${label}: ${await formatOrderNumber(order, tx)}`;
    if (amount > 0) await debitWallet(order.userId, { from: balance, amount, message }, tx);
    else await creditWallet(order.userId, { to: balance, amount: -amount, message }, tx);
  }
}
