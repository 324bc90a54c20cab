import { isAdmin } from '../caller.ts';
import type { Rules } from './rules.ts';

/** Read by the person whose id it has, also while not active: the app then says why it stays closed. */
export const ownRecord = {
  view: (caller, [uid]) => uid === caller.uid || isAdmin(caller) || undefined,
} satisfies Rules<object, true>;
