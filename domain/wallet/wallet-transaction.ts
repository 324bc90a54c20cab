/** A wallet credit or debit, users/{uid}/walletTransactions/{id}. */
export interface WalletTransaction {
  type: 'credit' | 'debit';
  /** Unsigned; `type` gives the direction. */
  amount: number;
  message: string;
  reason?: string;
  createdAt: Date;
}
