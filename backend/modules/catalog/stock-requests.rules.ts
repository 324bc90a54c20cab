import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isDate } from '#backend/engine/access/validators';
import type { Caller, Rules } from '#backend/engine/access/rules';
import type { Transaction } from '#backend/engine/store/transaction';

interface StockRequest {
  createdAt: Date;
}

/** products/{id}/notifications/{uid}, also below an option: a customer's request for a back-in-stock message. */
const canSave = async (
  caller: Caller,
  change: Created<StockRequest> | Updated<StockRequest>,
  tx: Transaction,
) =>
  caller.role === 'user' &&
  caller.uid === change.ids.at(-1) &&
  changesAreValid(change, { createdAt: isDate }) &&
  (await tx.read(change.path.split('/').slice(0, -2).join('/'))) !== undefined;

export const stockRequestsRules = { create: canSave, update: canSave } satisfies Rules<StockRequest>;
