/** How the shop's wallets work, settings/wallet. A missing field is one that nobody has set. */
export interface WalletSettings {
  active: boolean;
  /** The most that people may pay in. */
  maxUserWalletAmnt: number;
  /** Cashback pays only for orders of at least this. */
  minOrderAmnt: number;
  /** The most cashback that pays for one order. */
  maxWalletAmntPerOrder: number;
  /** What a new shopper finds in the wallet. */
  newUserWalletAmnt: number;
}
