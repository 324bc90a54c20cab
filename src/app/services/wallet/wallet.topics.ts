import type { WithId } from '#domain/cloud/values';
import type { RazorpayMethod } from '#domain/payment/payment-attempt';
import type { User } from '#domain/user/user';
import type { CashbackRule } from '#domain/wallet/cashback-rule';
import type { WalletSettings } from '#domain/wallet/wallet-settings';
import type { WalletTransaction } from '#domain/wallet/wallet-transaction';

/** A cashback rule as it was typed. Decimals are cut off. */
export type CashbackInput = Record<'orderAmnt' | 'cashback' | 'perUser', string | number>;

export interface WalletTopics {
  'wallet:getWalletSettings': [];
  'wallet:publishWalletSettings': [settings: WalletSettings];
  /** Publishes the user, and again after every change until "wallet:removeUserWalletDetailsSubs". */
  'wallet:getUserWalletDetails': [uid: string];
  'wallet:publishUserWalletDetails': [user: WithId<User> | undefined];
  'wallet:removeUserWalletDetailsSubs': [];
  /** Starts a new list of transactions, newest first. There is one list at a time. */
  'wallet:getWalletTrans': [uid: string];
  'wallet:getMoreWalletTrans': [uid: string];
  /** All pages loaded so far. */
  'wallet:publishWalletTrans': [transactions: WithId<WalletTransaction>[]];
  'wallet:noMoreWalletTrans': [];
  /** The server takes the user, the key and the balance from its own records. */
  'wallet:addMoneyWithRazorPay': [
    uid: string,
    amount: number,
    keyId: string,
    method: RazorpayMethod,
    balance: number,
  ];
  'wallet:addMoneyWithPaytm': [uid: string, amount: number, balance: number];

  // Staff only.
  'wallet:saveWalletSettings': [changes: Partial<WalletSettings>];
  'wallet:saveWalletSettingsSuccess': [];
  /** Publishes the rules, newest first, and again after every change until "wallet:removeCashbackSubs". */
  'wallet:getCashbackList': [];
  'wallet:publishCashbackList': [rules: WithId<CashbackRule>[]];
  'wallet:removeCashbackSubs': [];
  'wallet:addNewCashback': [rule: CashbackInput];
  'wallet:addNewCashbackSuccess': [];
  'wallet:deleteCashback': [id: string];
  'wallet:deleteCashbackSuccess': [];
  'wallet:addMoneyToSingleUserWallet': [amount: number, uid: string, type: 'wallet' | 'cashback'];
  /** Also published if the server refused the credit; `message` then says so. */
  'wallet:addMoneyToSingleUserWalletSuccess': [message: string, isDone: boolean];
  'wallet:chargeUser': [charge: { amount: number | string; msg: string }, uid: string];
  /** Also published if the server refused the charge; `message` then says so. */
  'wallet:chargeUserSuccess': [message: string, isDone: boolean];
}
