import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Updated } from '#backend/engine/store/change';
import { changesOnly } from '#backend/engine/access/field-rules';
import { publicView, type Rules } from '#backend/engine/access/rules';

type Language = Record<'isAdded' | 'isDefault' | 'sortedAt', unknown>;

/** languages/{id}: each came with its translation, so that screens only say which the shop offers. */
export const languagesRules = {
  view: publicView,
  update: (caller: Caller, change: Updated<Language>) =>
    hasPermission(caller, 'all-languages') && changesOnly(change, ['isAdded', 'isDefault', 'sortedAt']),
} satisfies Rules<Language>;
