import { mayUse, type Caller } from '../caller.ts';
import type { Updated } from '../change.ts';
import { changesOnly } from './fields.ts';
import { everybody, type Rules } from './rules.ts';

type Language = Record<'isAdded' | 'isDefault' | 'sortedAt', unknown>;

/** languages/{id}: each came with its translation, so that screens only say which the shop offers. */
export const languagesRules = {
  view: everybody,
  update: (caller: Caller, change: Updated<Language>) =>
    mayUse(caller, 'all-languages') && changesOnly(change, ['isAdded', 'isDefault', 'sortedAt']),
} satisfies Rules<Language>;
