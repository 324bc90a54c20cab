import type { Order } from '#domain/order/order';
import { roundMoney } from '#domain/pricing/round-money';
import type { PaymentInfo } from '#domain/settings/payment-settings';
import type { User } from '#domain/user/user';
import { usableCashback } from '#domain/wallet/usable-cashback';
import type { WalletSettings } from '#domain/wallet/wallet-settings';
import type { Transaction } from '#backend/engine/store/transaction';
import { rejectOrder } from './reject-order.ts';

/** Amounts that differ by less are the same. */
const aRounding = 0.011;

interface Payer {
  user: Pick<User, 'wallet'>;
  payment: PaymentInfo;
  tx: Transaction;
}

/**
 * The order, when it costs what the shopper has agreed to. Where people pay at once, the way to pay was chosen already:
 * what it costs on top is looked at when the money arrives.
 */
export async function verifyTotal(order: Order, sent: Order, payer: Payer): Promise<Order> {
  const { extraChargeOnPayment } = sent;
  const charge = order.autoConfirmOrder ? positive(extraChargeOnPayment?.charge) : 0;
  const total = order.totalAmountToPaid + charge;
  if (!(Math.abs(total - sent.totalAmountToPaid) < aRounding)) rejectOrder('order-changed');
  if (!order.autoConfirmOrder) return order;
  const tax = Math.min(positive(sent.defaultGst - order.defaultGst), charge);
  return {
    ...order,
    ...(await shares(order.totalAmountToPaid, sent, payer)),
    totalAmountToPaid: total,
    defaultGst: order.defaultGst + tax,
    ...(extraChargeOnPayment && {
      extraChargeOnPayment: { name: String(extraChargeOnPayment.name).slice(0, 100), charge },
    }),
  };
}

type Shares = Pick<Order, 'walletAmount' | 'cashbackAmount' | 'partialPayment'>;

/** What comes out of the wallet, online and in cash. It is only moved with the payment, but the shop sees it before. */
async function shares(total: number, sent: Shares, { user, payment, tx }: Payer): Promise<Shares> {
  const [walletAmount, cashbackAmount] = [positive(sent.walletAmount), positive(sent.cashbackAmount)];
  const limits: Partial<WalletSettings> = (await tx.read('settings/wallet')) ?? {};
  const { balance = 0, cashback = 0 } = (limits.active !== false && user.wallet) || {};
  const due = roundMoney(total - walletAmount - cashbackAmount);
  if (walletAmount > balance || cashbackAmount > usableCashback(total, cashback, limits) || due < 0)
    rejectOrder('order-changed');

  if (!sent.partialPayment?.status) return { walletAmount, cashbackAmount };
  const { codPercentage = 100 } = payment;
  if (codPercentage >= 100) rejectOrder('order-changed');
  const cod = roundMoney((due * codPercentage) / 100);
  const online = { amount: roundMoney(due - cod), completed: false };
  return { walletAmount, cashbackAmount, partialPayment: { status: true, cod, online } };
}

const positive = (value: unknown) => Math.max(0, Number(value) || 0);
