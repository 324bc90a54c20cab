/** settings/wallet */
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
