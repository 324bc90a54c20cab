import type { PriceRequest } from '#domain/price-request/price-request';
import { hasPermission } from '#backend/engine/access/caller';
import { changesAreValid } from '#backend/engine/access/field-rules';
import type { Rules } from '#backend/engine/access/rules';
import { oneOf } from '#backend/engine/access/validators';

/** priceRequests/{uid}: staff can switch a request off. Functions create and accept requests. */
export const priceRequestsRules = {
  view: caller => hasPermission(caller, 'price-requests') || undefined,
  update: (caller, change) =>
    hasPermission(caller, 'price-requests') && changesAreValid(change, { active: oneOf(false) }),
} satisfies Rules<PriceRequest>;
