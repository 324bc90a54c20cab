import { roundMoney } from '#domain/pricing/round-money';
import type { User } from '#domain/user/user';
import type { WalletTransaction } from '#domain/wallet/wallet-transaction';
import type { Transaction } from '#backend/engine/store/transaction';

interface Credit {
  /** Idempotency key: a second credit with the same id is ignored. */
  id: string;
  to: 'balance' | 'cashback';
  amount: number;
  message: string;
}

/** Credits a wallet and records the wallet transaction atomically. Does nothing if the user does not exist. */
export async function creditWallet(
  uid: string,
  { id, to, amount, message }: Credit,
  tx: Transaction,
): Promise<void> {
  const entryPath = `users/${uid}/walletTransactions/${id}`;
  const user = await tx.read<User>(`users/${uid}`);
  if (!user || (await tx.read(entryPath))) return;
  await tx.update(`users/${uid}`, { [`wallet.${to}`]: roundMoney((user.wallet?.[to] ?? 0) + amount) });
  await tx.set(entryPath, { type: 'credit', amount, message, createdAt: tx.now } satisfies WalletTransaction);
}
