import type { Transaction } from '#backend/engine/store/transaction';
import { recordWalletEntry, type BalanceName, type WalletEntry } from './wallet-entry.ts';

/** Credits a wallet and records the wallet transaction atomically. Throws if the user does not exist. */
export const creditWallet = (
  uid: string,
  { to, ...entry }: WalletEntry & { to: BalanceName },
  tx: Transaction,
): Promise<void> => recordWalletEntry(uid, 'credit', to, entry, tx);
