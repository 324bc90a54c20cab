/** The most that staff can credit or debit at once. Some currencies have large amounts, such as the Lebanese pound. */
export const MAX_ADJUSTMENT_AMOUNT = 1_000_000_000;
/** The most characters of the message that explains a debit. */
export const MAX_ADJUSTMENT_MESSAGE_CHARACTERS = 500;

/** A wallet credit or debit, users/{uid}/walletTransactions/{id}. */
export interface WalletTransaction {
  type: 'credit' | 'debit';
  /** Unsigned; `type` gives the direction. */
  amount: number;
  message: string;
  reason?: string;
  createdAt: Date;
}
