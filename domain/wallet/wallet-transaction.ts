/** Why a wallet holds more or less than before, users/{uid}/walletTransactions/{id}. */
export interface WalletTransaction {
  type: 'credit' | 'debit';
  /** Without a sign. */
  amount: number;
  message: string;
  reason?: string;
  createdAt: Date;
}
