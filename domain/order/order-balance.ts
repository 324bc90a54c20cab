import { sum } from '../pricing/line-amounts.ts';
import { roundMoney } from '../pricing/round-money.ts';
import type { Order, PaidAmounts } from './order.ts';

type Shares = Pick<
  Order,
  'totalAmountToPaid' | 'walletAmount' | 'cashbackAmount' | 'partialPayment' | 'payment'
>;

/** What the wallet has paid. An order without a payment mode has only the shares that were chosen for a first try. */
export const paidFromWallet = ({
  payment,
  walletAmount = 0,
  cashbackAmount = 0,
}: Pick<Shares, 'payment' | 'walletAmount' | 'cashbackAmount'>) =>
  payment.mode ? { walletAmount, cashbackAmount } : { walletAmount: 0, cashbackAmount: 0 };

/** The online part of a partial payment, once it is paid. Otherwise 0. */
export const partialAmountPaid = ({ partialPayment }: Pick<Order, 'partialPayment'>): number =>
  partialPayment?.status && partialPayment.online.completed ? partialPayment.online.amount : 0;

/** What the order's payment mode collects: the total less wallet, cashback and a paid online part. */
export function finalAmount(order: Shares): number {
  const { walletAmount, cashbackAmount } = paidFromWallet(order);
  const rest = order.totalAmountToPaid - walletAmount - cashbackAmount - partialAmountPaid(order);
  return Math.max(0, roundMoney(rest));
}

/** The cash to collect on delivery. */
export function cashDue(order: Shares): number {
  const amount = order.payment.details?.['amount'];
  return typeof amount === 'number' ? amount : finalAmount(order);
}

/** The part of `unavailablePrice` that has been taken off the total. */
export const deductedUnavailablePrice = ({
  unavailablePrice = 0,
  unavailableRefund = 0,
}: Pick<Order, 'unavailablePrice' | 'unavailableRefund'>): number =>
  roundMoney(unavailablePrice - unavailableRefund);

/** What the customer owes for the items that are supplied. */
export const amountOwed = ({ totalAmountToPaid, unavailableRefund = 0 }: Order): number =>
  roundMoney(totalAmountToPaid - unavailableRefund);

/** What was paid from each source and has not moved to a subscription's deliveries. */
export function remainingPaid({ ledger }: Pick<Order, 'ledger'>): Required<PaidAmounts> {
  const rest = (source: keyof PaidAmounts) =>
    roundMoney((ledger?.paid?.[source] ?? 0) - (ledger?.transferred?.[source] ?? 0));
  return { wallet: rest('wallet'), cashback: rest('cashback'), online: rest('online'), other: rest('other') };
}

/** What the customer has paid in any way and not got back. It is the most that a return can refund. */
export const refundableAmount = ({ ledger }: Pick<Order, 'ledger'>): number =>
  roundMoney(sum(Object.values(remainingPaid({ ledger }))) - sum(Object.values(ledger?.refunded ?? {})));
