import type { WalletSettings } from './wallet-settings.ts';

type Limits = Partial<Pick<WalletSettings, 'minOrderAmnt' | 'maxWalletAmntPerOrder'>>;

/** How much of an order's total cashback can pay. The wallet's own balance knows no such limits. */
export function usableCashback(total: number, cashback: number, limits: Limits): number {
  if (total < (limits.minOrderAmnt ?? 0)) return 0;
  return Math.max(0, Math.min(total, cashback, limits.maxWalletAmntPerOrder || 1000));
}
