import { roundMoney } from '#domain/pricing/round-money';
import type { User } from '#domain/user/user';
import type { WalletTransaction } from '#domain/wallet/wallet-transaction';
import type { Transaction } from '#backend/engine/store/transaction';

interface Credit {
  /** Names the reason: what has been credited for it once is not credited again. */
  id: string;
  to: 'balance' | 'cashback';
  amount: number;
  message: string;
}

/** Money reaches a wallet only together with the entry that says why. */
export async function creditWallet(
  uid: string,
  { id, to, amount, message }: Credit,
  tx: Transaction,
): Promise<void> {
  const entry = `users/${uid}/walletTransactions/${id}`;
  const user = await tx.read<User>(`users/${uid}`);
  if (!user || (await tx.read(entry))) return;
  await tx.update(`users/${uid}`, { [`wallet.${to}`]: roundMoney((user.wallet?.[to] ?? 0) + amount) });
  await tx.set(entry, { type: 'credit', amount, message, createdAt: tx.now } satisfies WalletTransaction);
}
