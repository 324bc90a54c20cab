import type { Order } from '#domain/order/order';
import { canPayInParts } from '#domain/payment/cash-on-delivery';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings, type Settings } from '#domain/settings/read-settings';
import type { User } from '#domain/user/user';
import { usableCashback } from '#domain/wallet/usable-cashback';
import type { Transaction } from '#backend/engine/store/transaction';
import { rejectOrder } from './reject-order.ts';

/** Amounts that differ by less than this are treated as equal. */
export const ROUNDING_TOLERANCE = 0.011;

interface PaymentContext {
  user: Pick<User, 'wallet'>;
  payment: Settings<'payment/info'>;
  tx: Transaction;
}

/**
 * Rejects the order unless its total matches what the customer agreed to, and returns it with its payment split. The app
 * submits the total of an auto-confirmed order with the surcharge of the chosen payment mode. That surcharge is not stored:
 * the payment calculates it from the settings.
 */
export async function verifyTotal(order: Order, submitted: Order, context: PaymentContext): Promise<Order> {
  const surcharge = order.autoConfirmOrder ? toNonNegative(submitted.extraChargeOnPayment?.charge) : 0;
  const agreedTotal = submitted.totalAmountToPaid - surcharge;
  if (!(Math.abs(order.totalAmountToPaid - agreedTotal) < ROUNDING_TOLERANCE)) rejectOrder('order-changed');
  if (!order.autoConfirmOrder) return order;
  return { ...order, ...(await verifyPaymentSplit(order, submitted, context)) };
}

type PaymentSplit = Pick<Order, 'walletAmount' | 'cashbackAmount' | 'partialPayment'>;

/** Validates the split that the customer intends. No money moves yet, so that nothing counts as paid. */
async function verifyPaymentSplit(
  order: Order,
  submitted: PaymentSplit,
  { user, payment, tx }: PaymentContext,
): Promise<PaymentSplit> {
  const [walletAmount, cashbackAmount] = [
    toNonNegative(submitted.walletAmount),
    toNonNegative(submitted.cashbackAmount),
  ];
  const total = order.totalAmountToPaid;
  const limits = await readSettings(tx, 'settings/wallet');
  const { balance = 0, cashback = 0 } = user.wallet ?? {};
  const due = roundMoney(total - walletAmount - cashbackAmount);
  if (walletAmount > balance || cashbackAmount > usableCashback(total, cashback, limits) || due < 0)
    rejectOrder('order-changed');

  if (!submitted.partialPayment?.status) return { walletAmount, cashbackAmount };
  if (!canPayInParts(order, payment)) rejectOrder('order-changed');
  const { codPercentage } = payment;
  const cod = roundMoney((due * codPercentage) / 100);
  const online = { amount: roundMoney(due - cod), completed: false };
  return { walletAmount, cashbackAmount, partialPayment: { status: true, cod, online } };
}

const toNonNegative = (value: unknown) => Math.max(0, Number(value) || 0);
