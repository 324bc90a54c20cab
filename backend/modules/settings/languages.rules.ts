import { hasPermission, type Caller } from '#backend/engine/access/caller';
import type { Updated } from '#backend/engine/store/change';
import { changesAreValid } from '#backend/engine/access/field-rules';
import { publicView, type Rules } from '#backend/engine/access/rules';
import { isBoolean, isDate } from '#backend/engine/access/validators';

type Language = Record<'isAdded' | 'isDefault' | 'sortedAt', unknown>;

/** languages/{id}: languages ship with their translations, so staff can only enable, order and pick the default. */
export const languagesRules = {
  view: publicView,
  update: (caller: Caller, change: Updated<Language>) =>
    hasPermission(caller, 'all-languages') &&
    changesAreValid(change, { isAdded: isBoolean, isDefault: isBoolean, sortedAt: isDate }),
} satisfies Rules<Language>;
