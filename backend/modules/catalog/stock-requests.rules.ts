import type { ProductPath } from '#domain/cart/product-path';
import { ApiError } from '#domain/cloud/api-error';
import type { Created, Updated } from '#backend/engine/store/change';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { isDate } from '#backend/engine/access/validators';
import type { Caller, Rules } from '#backend/engine/access/rules';
import type { Transaction } from '#backend/engine/store/transaction';
import { minutes } from '#backend/lib/rate-limiter';
import { SharedRateLimiter } from '#backend/services/shared-rate-limiter';

/** A request for a product that is in stock sends a message at once. */
const requestsPerUser = new SharedRateLimiter('stockRequests', 60, minutes(60));

interface StockRequest {
  createdAt: Date;
}

/** Returns the path of the product or option that a request is stored below. */
export const findRequestedProduct = (path: string) => path.split('/').slice(0, -2).join('/') as ProductPath;

/** products/{id}/notifications/{uid}, also below an option: a customer's request for a back-in-stock message. */
async function canSave(
  caller: Caller,
  change: Created<StockRequest> | Updated<StockRequest>,
  tx: Transaction,
): Promise<boolean> {
  const isValid =
    caller.role === 'user' &&
    caller.uid === change.ids.at(-1) &&
    changesAreValid(change, { createdAt: isDate }) &&
    (await tx.read(findRequestedProduct(change.path))) !== undefined;
  if (isValid && !(await requestsPerUser.tryConsume(tx, caller.uid))) throw new ApiError('too-many');
  return isValid;
}

export const stockRequestsRules = { create: canSave, update: canSave } satisfies Rules<StockRequest>;
