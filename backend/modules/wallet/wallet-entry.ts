import { ApiError } from '#domain/cloud/api-error';
import { roundMoney } from '#domain/pricing/round-money';
import { readBalance } from '#domain/wallet/read-balance';
import type { WalletTransaction } from '#domain/wallet/wallet-transaction';
import type { Transaction } from '#backend/engine/store/transaction';

export type BalanceName = 'balance' | 'cashback';

export interface WalletEntry {
  /** Idempotency key: a second entry with the same id is ignored. Omit it only if the caller prevents repeats itself. */
  id?: string;
  amount: number;
  message: string;
}

/** The only code that changes a balance, so that each balance always equals the sum of its transactions. */
export async function recordWalletEntry(
  uid: string,
  type: WalletTransaction['type'],
  balanceName: BalanceName,
  { id, message, amount: exactAmount }: WalletEntry,
  tx: Transaction,
): Promise<void> {
  const entries = `users/${uid}/walletTransactions` as const;
  const amount = roundMoney(exactAmount);
  if (!(amount > 0)) throw new ApiError('invalid', 'The amount must be positive');
  const user = await tx.read(`users/${uid}`);
  if (!user) throw new ApiError('not-found', 'The user does not exist');
  if (id && (await tx.read(`${entries}/${id}`))) return;

  const balance = roundMoney(
    readBalance(user.wallet?.[balanceName]) + (type === 'credit' ? amount : -amount),
  );
  if (type === 'debit' && balance < 0) throw new ApiError('conflict', 'Insufficient balance');
  await tx.update(`users/${uid}`, { [`wallet.${balanceName}`]: balance });
  const entry: WalletTransaction = { type, amount, message, createdAt: tx.now };
  await (id ? tx.set(`${entries}/${id}`, entry) : tx.add(entries, entry));
}
