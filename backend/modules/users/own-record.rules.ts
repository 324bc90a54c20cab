import { isAdmin } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';

/** Read by the person whose id it has, also while not active: the app then says why it stays closed. */
export const ownerRead = {
  view: (caller, [uid]) => uid === caller.uid || isAdmin(caller) || undefined,
} satisfies Rules<object, true>;
