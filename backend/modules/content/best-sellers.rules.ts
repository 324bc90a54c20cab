import { ApiError } from '#domain/cloud/api-error';
import { BEST_SELLERS_PATH, MAX_BEST_SELLERS, type BestSeller } from '#domain/promo/best-seller';
import { isAdmin, type Caller } from '#backend/engine/access/caller';
import { changesOnly } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';
import { isDate } from '#backend/engine/access/validators';
import type { Created, Updated } from '#backend/engine/store/change';
import type { Transaction } from '#backend/engine/store/transaction';
import { productCopiesRules } from '../catalog/products.rules.ts';

/** `data` needs no validator: the product exists, so `syncAddedCopies` overwrites the field. */
const validateSave = async (
  caller: Caller,
  change: Created<BestSeller> | Updated<BestSeller>,
  tx: Transaction,
): Promise<boolean> =>
  isAdmin(caller) &&
  changesOnly(change, ['data', 'sortedAt']) &&
  isDate(change.after.sortedAt) &&
  !!(await tx.read(`products/${change.ids[0]!}`));

/** features/bestsellers/products/{id} */
export const bestSellersRules = {
  ...productCopiesRules,
  // Counted in the transaction of the write, so that simultaneous additions cannot exceed the limit.
  create: async (caller, change, tx) => {
    if (!(await validateSave(caller, change, tx))) return false;
    const entries = await tx.list(BEST_SELLERS_PATH, { limit: MAX_BEST_SELLERS });
    if (entries.length >= MAX_BEST_SELLERS) throw new ApiError('conflict', 'The best seller list is full');
    return true;
  },
  update: validateSave,
  delete: isAdmin,
} satisfies Rules<BestSeller, ReturnType<typeof productCopiesRules.view>>;
