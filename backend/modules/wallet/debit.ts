import type { Transaction } from '#backend/engine/store/transaction';
import { recordWalletEntry, type BalanceName, type WalletEntry } from './wallet-entry.ts';

/** Debits a wallet and records the wallet transaction atomically. Throws a `conflict` ApiError if it has too little. */
export const debitWallet = (
  uid: string,
  { from, ...entry }: WalletEntry & { from: BalanceName },
  tx: Transaction,
): Promise<void> => recordWalletEntry(uid, 'debit', from, entry, tx);
