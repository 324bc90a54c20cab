import type { WalletSettings } from './wallet-settings.ts';

type Limits = Pick<WalletSettings, 'minOrderAmnt' | 'maxWalletAmntPerOrder'>;

/** Returns how much of an order's total can be paid with cashback. These limits do not apply to the wallet balance. */
export function usableCashback(total: number, cashback: number, limits: Limits): number {
  if (total < limits.minOrderAmnt) return 0;
  return Math.max(0, Math.min(total, cashback, limits.maxWalletAmntPerOrder));
}
