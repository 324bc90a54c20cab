import { customerDetailsPermissions } from '#domain/user/manager-permissions';
import type { CashbackRule } from '#domain/wallet/cashback-rule';
import { MAX_WALLET_BALANCE, type WalletSettings } from '#domain/wallet/wallet-settings';
import type { WalletTransaction } from '#domain/wallet/wallet-transaction';
import { hasPermission, isAdmin, type Caller } from '#backend/engine/access/caller';
import { changesAreValid, type AllFieldValidators } from '#backend/engine/access/field-rules';
import { publicRead, type Rules } from '#backend/engine/access/rules';
import { isAmount, isBoolean, isDate, isPayableAmount } from '#backend/engine/access/validators';
import type { Created, Updated } from '#backend/engine/store/change';

const settingsValidators: AllFieldValidators<WalletSettings> = {
  active: isBoolean,
  maxUserWalletAmnt: value => isAmount(value) && Number(value) <= MAX_WALLET_BALANCE,
  minOrderAmnt: isAmount,
  maxWalletAmntPerOrder: isAmount,
  newUserWalletAmnt: isAmount,
};

const canSaveSettings = (caller: Caller, change: Created<WalletSettings> | Updated<WalletSettings>) =>
  isAdmin(caller) && changesAreValid(change, settingsValidators);

/** settings/wallet */
export const walletSettingsRules = {
  ...publicRead,
  create: canSaveSettings,
  update: canSaveSettings,
} satisfies Rules<WalletSettings>;

const isPositiveInteger = (value: unknown) => Number.isSafeInteger(value) && Number(value) > 0;
const cashbackValidators: AllFieldValidators<CashbackRule> = {
  createdAt: isDate,
  orderAmount: isPayableAmount,
  cashback: isPayableAmount,
  perUser: isPositiveInteger,
};

/** settings/wallet/cashbacks/{id} */
export const cashbackRules = {
  view: caller => (isAdmin(caller) ? true : undefined),
  create: (caller, change) =>
    isAdmin(caller) &&
    Object.keys(cashbackValidators).every(field => field in change.after) &&
    changesAreValid(change, cashbackValidators),
  delete: isAdmin,
} satisfies Rules<CashbackRule>;

/** users/{uid}/walletTransactions/{id}. Only the server writes them. */
export const walletTransactionsRules = {
  view: (caller, [uid]) =>
    uid === caller.uid || hasPermission(caller, ...customerDetailsPermissions) || undefined,
} satisfies Rules<WalletTransaction>;
