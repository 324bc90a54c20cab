import type { Order } from '../order/order.ts';
import { undispatchedStatuses } from '../order/order-status.ts';
import { roundMoney } from '../pricing/round-money.ts';
import { hasOrderedDays } from '../subscription/ordered-days.ts';
import { readBalance } from '../wallet/read-balance.ts';
import { usableCashback } from '../wallet/usable-cashback.ts';
import type { WalletSettings } from '../wallet/wallet-settings.ts';
import { smallestOnlinePayment } from './smallest-payment.ts';
import {
  remainingAmount,
  totalBeforeSurcharge,
  type PayableOrder,
  type WalletShares,
} from './payment-terms.ts';

export interface Balances {
  balance?: number;
  cashback?: number;
}

type WalletLimits = Pick<WalletSettings, 'minOrderAmnt' | 'maxWalletAmntPerOrder'>;

export const noWalletLimits: WalletLimits = {
  minOrderAmnt: 0,
  maxWalletAmntPerOrder: Infinity,
};

export const noShares: WalletShares = { walletAmount: 0, cashbackAmount: 0 };

/** The shares that an earlier payment choice has already debited, such as cash on delivery or a partial payment. */
export const debitedShares = ({ ledger }: Pick<PayableOrder, 'ledger'>): WalletShares => ({
  walletAmount: ledger?.paid?.wallet ?? 0,
  cashbackAmount: ledger?.paid?.cashback ?? 0,
});

/** The most that each balance can contribute to the order, including what it has contributed so far. */
export function maxShares(
  order: PayableOrder,
  { balance, cashback }: Balances,
  settings: WalletLimits,
): WalletShares {
  const debited = debitedShares(order);
  const available = roundMoney(readBalance(cashback) + debited.cashbackAmount);
  return {
    walletAmount: roundMoney(readBalance(balance) + debited.walletAmount),
    cashbackAmount: Math.max(
      debited.cashbackAmount,
      usableCashback(totalBeforeSurcharge(order), available, settings),
    ),
  };
}

/** Covers as much of the order as possible: with cashback first, then with the wallet balance. */
export function usableShares(order: PayableOrder, balances: Balances, settings: WalletLimits): WalletShares {
  const max = maxShares(order, balances, settings);
  const remaining = Math.max(0, remainingAmount(order, noShares));
  const cashbackAmount = Math.min(max.cashbackAmount, remaining);
  return { cashbackAmount, walletAmount: Math.min(max.walletAmount, roundMoney(remaining - cashbackAmount)) };
}

/**
 * What a payment page takes from the balances. If they cover all but less than a gateway accepts, they leave it the smallest
 * payment: a customer with 99.60 pays 99 of 100 rupees from the wallet.
 */
export function offeredShares(
  order: PayableOrder & Pick<Order, 'status'>,
  balances: Balances,
  settings: WalletLimits,
): WalletShares {
  const shares = usableShares(order, balances, settings);
  const rest = remainingAmount(order, shares);
  const missing = roundMoney(smallestOnlinePayment() - rest);
  if (rest <= 0 || missing <= 0) return shares;
  const fromBalance = Math.min(missing, shares.walletAmount);
  const lowered = {
    walletAmount: roundMoney(shares.walletAmount - fromBalance),
    cashbackAmount: roundMoney(shares.cashbackAmount - (missing - fromBalance)),
  };
  return lowered.cashbackAmount < 0 || releasesLockedShares(order, lowered) ? shares : lowered;
}

/** The chosen shares, as far as the balances still cover them. Moves no wallet money if that is not possible. */
export function affordableShares(
  order: PayableOrder & Pick<Order, 'status'>,
  chosen: WalletShares,
  balances: Balances,
  settings: WalletLimits,
): WalletShares {
  const max = maxShares(order, balances, settings);
  const shares = {
    walletAmount: roundMoney(Math.min(chosen.walletAmount, max.walletAmount)),
    cashbackAmount: roundMoney(Math.min(chosen.cashbackAmount, max.cashbackAmount)),
  };
  return remainingAmount(order, shares) < 0 || releasesLockedShares(order, shares)
    ? debitedShares(order)
    : shares;
}

/**
 * Lowers the shares by what this payment makes unnecessary, so that the shop does not owe the customer what it has just taken from
 * the wallet. What was debited before stays.
 */
export function withoutExcess(order: PayableOrder, shares: WalletShares, payment: number): WalletShares {
  const debited = debitedShares(order);
  const excess = Math.max(0, roundMoney(payment - remainingAmount(order, shares)));
  const fromBalance = Math.min(excess, Math.max(0, shares.walletAmount - debited.walletAmount));
  const fromCashback = Math.min(
    excess - fromBalance,
    Math.max(0, shares.cashbackAmount - debited.cashbackAmount),
  );
  return {
    walletAmount: roundMoney(shares.walletAmount - fromBalance),
    cashbackAmount: roundMoney(shares.cashbackAmount - fromCashback),
  };
}

/** The debited shares that the order still needs. Its total drops when items are marked unavailable. */
export const keptShares = (order: PayableOrder): WalletShares => usableShares(order, {}, noWalletLimits);

/**
 * Whether these shares would return money to the wallet after the order has left the shop. That is not allowed: the
 * agent may have collected the cash for the rest already, and would then record a larger amount as paid. Once the
 * delivery has refunded an excess, any new choice would return it a second time. The same holds for money that
 * has moved to a subscription's deliveries.
 */
export const releasesLockedShares = (
  order: PayableOrder & Pick<Order, 'status'>,
  shares: WalletShares,
): boolean =>
  (!undispatchedStatuses.includes(order.status) || hasOrderedDays(order)) &&
  (Boolean(order.ledger?.refunded?.onDelivery) ||
    shares.walletAmount < (order.ledger?.transferred?.wallet ?? 0) ||
    shares.cashbackAmount < (order.ledger?.transferred?.cashback ?? 0) ||
    remainingAmount(order, shares) > remainingAmount(order, keptShares(order)));
