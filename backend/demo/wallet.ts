import type { Transaction } from '#backend/engine/store/transaction';
import { recordWalletEntry, type BalanceName } from '#backend/modules/wallet/wallet-entry';
import { demoUsers } from './users.ts';

const DAY_MS = 24 * 60 * 60_000;

/** Oldest first. A negative amount is a debit. Leaves a balance of 250 and 95 cashback. */
const history: readonly (readonly [daysAgo: number, BalanceName, amount: number, message: string])[] = [
  [41.2, 'balance', 50, 'Welcome gift'],
  [30.1, 'balance', 500, 'Wallet top-up: Razorpay'],
  [25.1, 'cashback', 20, 'Cashback for your order'],
  [25, 'balance', -60, 'Deposit for three milk bottles'],
  [17.3, 'cashback', 75, 'Cashback for referring a friend'],
  [11.9, 'balance', -300, 'Gift hamper, bought in the shop'],
  [4.2, 'balance', 60, 'Bottle deposit returned'],
];

/** Fills the demo shopper's wallet through the usual entries, so that the balances match the history. */
export async function seedWallet(tx: Transaction): Promise<void> {
  const { uid } = demoUsers.shopper;
  for (const [index, [daysAgo, balance, amount, message]] of history.entries()) {
    const id = `demo-${index}`;
    const type = amount > 0 ? 'credit' : 'debit';
    await recordWalletEntry(uid, type, balance, { id, amount: Math.abs(amount), message }, tx);
    const createdAt = new Date(tx.now.getTime() - daysAgo * DAY_MS);
    await tx.update(`users/${uid}/walletTransactions/${id}`, { createdAt });
  }
}
