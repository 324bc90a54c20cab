import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isDate } from '#backend/engine/access/validators';
import type { Caller, Rules } from '#backend/engine/access/rules';
import type { Transaction } from '#backend/engine/store/transaction';

interface StockRequest {
  createdAt: Date;
}

/** products/{id}/notifications/{uid}, and the same below an option: shoppers who wait for it. */
const save = async (caller: Caller, change: Created<StockRequest> | Updated<StockRequest>, tx: Transaction) =>
  caller.role === 'user' &&
  caller.uid === change.ids.at(-1) &&
  changesAreValid(change, { createdAt: isDate }) &&
  (await tx.read(change.path.split('/').slice(0, -2).join('/'))) !== undefined;

export const stockRequestsRules = { create: save, update: save } satisfies Rules<StockRequest>;
