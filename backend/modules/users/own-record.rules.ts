import { isAdmin } from '#backend/engine/access/caller';
import type { Rules } from '#backend/engine/access/rules';

/** Readable by admins and by the user it belongs to, even while inactive, so that the app can explain the lockout. */
export const ownerRead = {
  view: (caller, [uid]) => uid === caller.uid || isAdmin(caller) || undefined,
} satisfies Rules<object>;
