/** settings/wallet. Fields that were never set are missing. */
export interface WalletSettings {
  active: boolean;
  /** The top-up limit. */
  maxUserWalletAmnt: number;
  /** The minimum order amount for paying with cashback. */
  minOrderAmnt: number;
  /** The maximum cashback per order. */
  maxWalletAmntPerOrder: number;
  /** The amount credited to a new user's wallet. */
  newUserWalletAmnt: number;
}

/** The highest top-up limit that a shop can set. */
export const MAX_WALLET_BALANCE = 10_000;

/** Replaces the settings that are missing or zero with their defaults. */
export const withWalletDefaults = (settings: Partial<WalletSettings> = {}): WalletSettings => ({
  active: settings.active ?? true,
  maxUserWalletAmnt: settings.maxUserWalletAmnt || MAX_WALLET_BALANCE,
  minOrderAmnt: settings.minOrderAmnt || 0,
  maxWalletAmntPerOrder: settings.maxWalletAmntPerOrder || 1000,
  newUserWalletAmnt: settings.newUserWalletAmnt || 0,
});

/** The balance that a top-up must not exceed. A shop without wallet settings has no limit. */
export const topUpLimit = (settings: Partial<WalletSettings> | undefined): number =>
  settings ? withWalletDefaults(settings).maxUserWalletAmnt : Infinity;
